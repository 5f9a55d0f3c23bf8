import * as phone from '../phone';
import * as ui from '../ui';
import * as start from '.';

// The toolkit that the screens' script is packed against.
Object.assign(window, { DAXEL: { phone, ui, start } });
