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
  phone.on('ready', () => {
    const line = new WebSocket(`ws://${location.host}/push/${phone.registrationId}`);
    line.onmessage = ({ data }) => void phone.push(JSON.parse(data));
  });
}
