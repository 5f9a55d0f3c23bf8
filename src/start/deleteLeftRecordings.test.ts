import { expect, test } from 'vitest';
import { SimulatedPhone } from '../../demo/phone/SimulatedPhone';
import { simulatedShell } from '../../demo/phone/simulatedShell';
import { deleteLeftRecordings } from './deleteLeftRecordings';

test('what the camera has recorded for messages leaves the phone when the app starts; other files stay', async () => {
  const phone = new SimulatedPhone('iOS');
  await new Promise<void>(ready => void phone.on('ready', ready));
  const names = ['a.MOV', 'b.mp4', 'c.mov', 'notes.txt', 'in the gallery.mp4'];
  await phone.keep(kept => {
    kept.videos = names.map(name => ({
      name,
      data: new Blob(['film']),
      duration: 1,
      inGallery: name.includes('gallery'),
    }));
  });
  await deleteLeftRecordings(simulatedShell(phone));
  expect(phone.videos.files.map(({ name }) => name)).toEqual(names.slice(2));
});
