import { expect, inject, test } from 'vitest';
import { IPhone } from './IPhone';
import { known, openHospital } from './support';

const endOf = (element: string) => `${element}.getBoundingClientRect().bottom`;
const footer = "document.querySelector('.ui-active .ui-footer').getBoundingClientRect().top";
const newest = "document.querySelector('.ui-active .k7r-dm-convo-message:last-child')";

/** What the engine of iPhones does in its own way: it scrolls to what has the focus, and grows no text area. */
test.skipIf(!inject('hasWebKit'))('on an iPhone what is read and written stays in sight', async () => {
  const { server, hospital } = await openHospital();
  const phone = await IPhone.open(`${server.origin}/?phone=ios`);
  await phone.evaluate(`
    window.faults = [];
    addEventListener('error', ({ message }) => faults.push(message));
    Object.assign(localStorage, ${JSON.stringify(known)});`);
  await phone.write('Enter site code:', 'DEMO');
  await phone.tap('Next');
  await phone.write('Username:', 'demo');
  await phone.write('Password:', 'demo');
  await phone.tap('Secure Login');
  await phone.tap('Close');
  const expectPage = (script: string) =>
    expect.poll(() => phone.evaluate(`return ${script}`), { message: script, timeout: 15_000 });

  await phone.tap('Search');
  await expectPage('document.documentElement.scrollHeight > 2000').toBe(true); // the patients are there
  await phone.evaluate('scrollTo(0, 300)');
  await phone.write('Search patient list', 'c');
  await expectPage('scrollY').toBe(300);
  await phone.tap('Close search');

  await phone.tap('Actions for GARROWBY, LINNEA');
  await phone.tap('Open QuickView');
  await phone.tap('Select a section');
  await phone.tap('Handoff');
  await phone.write(
    'New event',
    'Fell out of bed at night, no injury seen, family told, neurology asked to see her',
  );
  await expectPage('document.activeElement.scrollHeight <= document.activeElement.clientHeight').toBe(true);
  await phone.tap('Add event');
  await phone.evaluate('scrollTo(0, 0); document.querySelector(\'[aria-label="New issue"]\').focus()');
  await expectPage(`${endOf('document.activeElement')} < ${footer}`).toBe(true);
  await phone.tap('Save Changes');
  await expect.poll(() => hospital.received('/pt_data/input/update')).toHaveLength(1);

  await phone.evaluate("daxelMobile.routeStart.open('conversation/601')");
  const answer = 'Glucose 142, 188, 231, now 164 after 4 units: give 12 with lunch, then 8 at 18:00.';
  await phone.write('Message', answer);
  await phone.tap('Send');
  await expectPage(`${newest}.textContent.includes('${answer}') && ${endOf(newest)} <= ${footer}`).toBe(true);
  await phone.evaluate("daxelMobile.routeStart.open('inbox')");
  const brief = "document.querySelector('.ui-active .ui-brief')";
  await expectPage(`${brief}?.textContent`).toBe(answer);
  await expectPage(`${brief}.offsetHeight > 30`).toBe(true); // a second line, after more than three numbers

  await phone.evaluate("daxelMobile.routeStart.open('patient-list')");
  await phone.tap('Actions for GARROWBY, LINNEA');
  await phone.tap('Open QuickView');
  await phone.tap('Select a section');
  await phone.tap('Team');
  const role =
    "[...document.querySelectorAll('.ui-active button')].find(it => it.textContent.includes('Team Attending'))";
  await expectPage(`Boolean(${role})`).toBe(true);
  await phone.evaluate(`${role}.click()`);
  const contacts = "document.querySelector('.ui-active .k7r-dm-contact-lines')";
  await expectPage(`Boolean(${contacts})`).toBe(true);
  await phone.evaluate(`
    ${contacts}.closest('details').open = true;
    ${contacts}.querySelector('.k7r-dm-whole').textContent = 'https://example.org/' + '19a'.repeat(150);`);
  // A long link covers no number below it.
  await expectPage(`${contacts}.scrollHeight - ${contacts}.clientHeight`).toBeLessThan(5);
  expect(await phone.evaluate('return faults')).toEqual([]);
});
