import * as phone from '../phone';
import * as ui from '../ui';
import * as start from '.';
import { reportUncaughtErrors } from './errorHook';
import { StartUp } from './StartUp';

// The toolkit that the screens' script is packed against.
Object.assign(window, { DAXEL: { phone, ui, start } });

reportUncaughtErrors();
window.app = new StartUp();
// By then the screens' script has registered its classes.
document.addEventListener('DOMContentLoaded', () => window.app.initialize());
