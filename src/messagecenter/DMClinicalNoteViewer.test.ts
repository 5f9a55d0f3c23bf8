import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { DAXELMobile } from '../app/DAXELMobile';
import { contentOf } from '../app/text/foreignPage';
import '../screens';
import { signedInApp } from '../testing/signedInApp';
import { type ClinicalNoteViewerData, DMClinicalNoteViewer } from './DMClinicalNoteViewer';

/** The first patient's X-ray report, opened from a page of its own. */
function openNote(app: DAXELMobile, data: Partial<ClinicalNoteViewerData> = {}): DMClinicalNoteViewer {
  const before = document.createElement('div');
  before.className = 'ui-page';
  before.textContent = 'Inbox';
  app.openPage(before);
  const viewer = new DMClinicalNoteViewer(app, {
    person_id: 5101,
    encntr_id: 6101,
    event_id: 5_101_201,
    ...data,
  });
  app.openPage(viewer.render(), null, true);
  return viewer;
}

/** The server answers for every note with this. */
function answerNotes(app: DAXELMobile, reply: object): void {
  const { apiCall } = app;
  app.apiCall = (...args) => {
    if (args[1] !== '/pt_data/document/get') return apiCall.apply(app, args);
    args[3]?.(reply as never);
    return undefined;
  };
}

const endorse_actions = [{ prsnl_id: 1001, display: 'Sign', action: 'SIGN' }];

const button = (name: string) => page.getByRole('button', { name });
const toast = (text: string) => page.getByText(text);
const inbox = page.getByText('Inbox', { exact: true });

test('a note can be signed once it has been read to its end; its opener learns what was done', async () => {
  const { app, hospital } = await signedInApp();
  const viewer = openNote(app, { reminder_class: 'FOLDER_RESULT' });
  await expect.element(page.getByText('Plan:')).toBeInTheDocument();
  await new Promise(resolve => setTimeout(resolve, 500));
  await expect.element(button('Sign')).toBeDisabled();
  page.getByText('Event Id: 5101201').element().scrollIntoView();
  await expect.element(button('Sign')).toBeEnabled();

  const lift = await hospital.fail('/message_center/document/update', { cut: true });
  await button('Sign').click();
  await expect.element(toast('Failed to sign/review document')).toBeVisible();
  expect(viewer.data).toMatchObject({ folder_action_selected: null, is_folder_action_selected: false });
  await lift();

  await button('Sign').click();
  await expect.element(toast('Successfully signed document.')).toBeVisible();
  await expect.element(inbox).toBeVisible();
  expect(viewer.data).toMatchObject({
    folder_action_selected: 'SIGN',
    is_folder_action_selected: true,
    endorse_actions: [{ action: 'REVIEW' }],
  });
  expect(await viewer.endorsed).toEqual({ action: 'SIGN', isLast: false });
  const requests = await hospital.received('/message_center/document/update');
  expect(requests.at(-1)).toMatchObject({
    action: 'SIGN',
    action_person_id: 1001,
    reject_reason: '',
    list: [{ event_id: 5_101_201 }],
  });
});

test('only the server says that a note was signed', async () => {
  const { app } = await signedInApp();
  const viewer = openNote(app);
  await viewer.whenReady();
  const { apiCall } = app;
  const replies: object[] = [{ status_ind: 0, status_message: 'Locked' }, {}];
  app.apiCall = (...args) => {
    const reply = args[1] === '/message_center/document/update' && replies.shift();
    if (!reply) return apiCall.apply(app, args);
    args[3]?.(reply as never);
    return undefined;
  };
  for (const _reply of [...replies]) {
    await viewer._performActionOnDocument(['REVIEW']);
    await expect.element(toast('Failed to review document, this item will not be removed')).toBeVisible();
    expect(viewer.data.folder_action_selected).toBeNull();
  }
});

test('a signature whose answer was lost counts, and is not sent twice', async () => {
  const { app, hospital } = await signedInApp();
  const viewer = openNote(app);
  await viewer.whenReady();
  await hospital.fail('/message_center/document/update', { lost: true });
  const cutOff = await hospital.fail('/pt_data/document/get', { cut: true });
  await viewer._performActionOnDocument(['SIGN']);
  await expect.element(toast('Failed to sign/review document')).toHaveTextContent('may have been done');
  await cutOff();
  await viewer._performActionOnDocument(['SIGN']);
  await expect.element(toast('Successfully signed document.')).toBeVisible();
  expect(await hospital.received('/message_center/document/update')).toHaveLength(1);
});

test('an answer that comes late names its document, and a second tap signs nothing twice', async () => {
  const { app, hospital } = await signedInApp();
  const viewer = openNote(app);
  await viewer.whenReady();
  const name = document.querySelector('.k7r-dm-handoff-banner-name')?.textContent?.trim() ?? '';
  const answer = await hospital.fail('/message_center/document/update', { silent: true });
  void viewer._performActionOnDocument(['SIGN']);
  void viewer._performActionOnDocument(['SIGN']);
  app.closePage(viewer.jqDom);
  openNote(app, { person_id: 5102, encntr_id: 6102 });
  await answer();
  await expect.element(toast(`${name}: Progress Note`)).toBeVisible();
  expect(await hospital.received('/message_center/document/update')).toHaveLength(1);
});

test.each([
  ['that the answer lacks', {}, 'This note could not be loaded.'],
  ['in a form that is not shown', { note: '<object data="scan.pdf"></object>' }, 'cannot be shown here'],
])('a note %s can not be signed', async (_why, reply, message) => {
  const { app } = await signedInApp();
  answerNotes(app, { ...reply, endorse_actions });
  openNote(app);
  await expect.element(page.getByText(message)).toBeVisible();
  expect(button('Sign').query()).toBeNull();
});

/** A picture that the hospital keeps: 1001 has one, 2001 has none. */
function pictureOf(user: number, { daxelApiUrl, sessionId, sessionKey }: DAXELMobile): string {
  const source = `${daxelApiUrl}/user/${user}/avatar?session_id=${sessionId}&amp;session_key=${sessionKey}`;
  return `<img src="${source}" alt="">`;
}

test('a scanned note can be signed once its picture is there', async () => {
  const { app, hospital } = await signedInApp();
  const answer = await hospital.fail('GET /user/:id/avatar', { silent: true });
  answerNotes(app, { note: pictureOf(1001, app), endorse_actions });
  openNote(app);
  await expect.element(button('Sign')).toBeDisabled();
  await new Promise(resolve => setTimeout(resolve, 600));
  await expect.element(button('Sign')).toBeDisabled();
  await answer();
  await expect.element(button('Sign')).toBeEnabled();
});

test('a scan that can not be loaded is not signed; words are, and say that a picture is missing', async () => {
  const { app, hospital } = await signedInApp();
  answerNotes(app, { note: pictureOf(2001, app), endorse_actions });
  const scan = openNote(app);
  const missing = page.getByText('Not all pictures of this note could be loaded.');
  await expect.element(missing).toBeVisible();
  await new Promise(resolve => setTimeout(resolve, 600));
  await expect.element(button('Sign')).toBeDisabled();
  app.closePage(scan.jqDom);

  await hospital.fail('GET /user/:id/avatar', { silent: true });
  answerNotes(app, { note: `${pictureOf(1001, app)}<p>Clear lungs</p>`, endorse_actions });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  openNote(app);
  await expect.element(page.getByText('Clear lungs')).toBeVisible();
  await vi.advanceTimersByTimeAsync(9000);
  await expect.element(button('Sign')).toBeDisabled();
  await vi.advanceTimersByTimeAsync(1500);
  await expect.element(missing).toBeVisible();
  await expect.element(button('Sign')).toBeEnabled();
});

test('a note whose last lines are beneath the footer has not been read', async () => {
  const { app } = await signedInApp();
  answerNotes(app, { note: '<p style="height: 2000px">K 2.9</p>Stop heparin', endorse_actions });
  const viewer = openNote(app);
  await expect.element(button('Sign')).toBeDisabled();
  await new Promise(resolve => setTimeout(resolve, 400));
  const footer = viewer.jqDom.querySelector('.k7r-dm-note-footer')?.clientHeight ?? 0;
  const end = document.documentElement.scrollHeight - innerHeight;
  scrollTo(0, end - footer);
  await new Promise(resolve => setTimeout(resolve, 200));
  await expect.element(button('Sign')).toBeDisabled();
  scrollTo(0, end - 10);
  await expect.element(button('Sign')).toBeEnabled();
});

test('a critical note that fails to load says so, and can be answered all the same', async () => {
  const { app, hospital } = await signedInApp();
  await hospital.fail('/pt_data/document/get', { refused: 'DOWN' });
  const viewer = openNote(app, { reminder_class: 'CRITICAL_RESULT' });
  await expect.element(page.getByText('This note could not be loaded.')).toBeVisible();
  await button('REJECT').click();
  expect(viewer.data).toMatchObject({
    critical_action_selected: 'REJECT',
    is_critical_action_selected: true,
  });
  await button('ACKNOWLEDGE').click();
  expect(viewer.data).toMatchObject({
    critical_action_selected: 'ACKNOWLEDGE',
    is_critical_action_selected: false,
  });
  await button('Back').click();
  await expect.element(inbox).toBeVisible();
});

test('on a small phone the buttons below a critical note hold their whole words', async () => {
  onTestFinished(() => page.viewport(390, 844));
  await page.viewport(320, 568);
  const { app } = await signedInApp();
  openNote(app, { reminder_class: 'CRITICAL_RESULT' });
  for (const name of ['Sign', 'Review', 'ACKNOWLEDGE', 'REJECT']) {
    await expect.element(button(name)).toBeVisible();
    const { scrollWidth, clientWidth } = button(name).element();
    expect(scrollWidth, name).toBe(clientWidth);
  }
});

test('a note that comes late does not open over what is shown by then', async () => {
  const { app, hospital } = await signedInApp();
  const answer = await hospital.fail('/pt_data/document/get', { silent: true });
  openNote(app);
  await button('Back').click();
  await expect.element(inbox).toBeVisible();
  await answer();
  await new Promise(resolve => setTimeout(resolve, 300));
  await expect.element(inbox).toBeVisible();
  expect(document.querySelectorAll('.k7r-dm-note-viewer')).toHaveLength(0);
});

test('a note keeps its tables and colours, and runs nothing', async () => {
  const { app } = await signedInApp();
  const note =
    '<table><tr><td style="color: red" onclick="x()">7.2</td></tr></table><script>x()</script><img src="data:image/gif;base64,R0lGODlhAQABAAAAACw=">';
  answerNotes(app, { note, event_disp: '<Lactate>', endorse_actions });
  const viewer = openNote(app, {
    read_only_note: true,
    resent: 1,
    modified: true,
    note_modified_dt_tm: '04/03 10:15',
  });
  await expect.element(page.getByRole('heading', { name: '<Lactate>' })).toBeVisible();
  const text = contentOf(viewer.jqDom.querySelector('foreign-page'))?.querySelector('body');
  expect(text?.querySelector('td')?.style.color).toBe('red');
  expect(text?.querySelectorAll('img')).toHaveLength(1);
  expect(text?.innerHTML).not.toContain('x()');
  await expect.element(page.getByText('resent to your inbox on 04/03 10:15.')).toBeVisible();
  expect(button('Sign').query()).toBeNull();
});
