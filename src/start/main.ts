import * as phone from '../phone';
import * as ui from '../ui';
import * as start from '.';
import { reportUncaughtErrors } from './errorHook';
import { StartUp } from './StartUp';

// What the scripts that follow are packed against.
Object.assign(window, { DAXEL: { phone, ui, start } });

reportUncaughtErrors();
window.app = new StartUp();
// By then the application object and the sign-in page have been registered.
document.addEventListener('DOMContentLoaded', () => window.app.initialize());
