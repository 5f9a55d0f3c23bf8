// A phone's native shell for the browser: one classic script, which must run before the app's own.
import { Drawer } from './Drawer';
import { SimulatedPhone } from './SimulatedPhone';
import { simulatedShell } from './simulatedShell';

const platform = new URLSearchParams(location.search).get('phone')?.toLowerCase();
if (platform === 'android' || platform === 'ios') {
  const phone = new SimulatedPhone(platform === 'ios' ? 'iOS' : 'Android');
  window.simulatedPhone = phone;
  window.DAXELShell = simulatedShell(phone);
  new Drawer(phone);
}
