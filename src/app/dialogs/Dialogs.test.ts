import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { ComponentBase, type Resolve } from '../../framework';
import { dialogPage, markup, pages } from '../../ui';
import { DAXELMobile } from '../DAXELMobile';
import { Session } from '../session/Session';

let app: DAXELMobile;

beforeEach(() => {
  app = new DAXELMobile('https://registration.example.org', '4.10.0', '', '');
  pages.show(markup`<div class="ui-page"><h1>Sign in</h1></div>`.toElement(), { transition: 'none' });
  app.openPage(markup`<div class="ui-page"><h1>Patients</h1><button>Chart</button></div>`.toElement());
});

afterEach(() => {
  app.endSession();
  document.body.replaceChildren();
});

const tap = (name: string) => screen.getByRole('button', { name, exact: true }).click();
const heading = () => pages.active?.querySelector('h1')?.textContent;
const shown = (text: string) => expect.element(screen.getByText(text, { exact: true })).toBeVisible();

test('a popup shows text as text, one at a time, and tells when it has closed', async () => {
  const closed = vi.fn();
  app.showPopup('<b>O\'Hara</b> & "Lee"', true, 'wide', null, closed);
  await shown('<b>O\'Hara</b> & "Lee"');
  app.showPopup(markup`<b>Second</b>`, false, '', { target: document.querySelector('button') }, closed);
  expect(closed).toHaveBeenCalledOnce();
  await shown('Second');
  await tap('Close');
  expect(closed).toHaveBeenCalledTimes(2);
  expect(document.querySelector('.ui-popup')).toBeNull();
});

test('a question hands over its answer, and closing it answers nothing', async () => {
  const answer = vi.fn();
  for (const name of ['Yes', 'No', 'Cancel']) {
    app.showConfirm('Leave the team?', true, answer, true);
    await tap(name);
  }
  expect(answer.mock.calls).toEqual([[true], [false], [null]]);
  app.showConfirm('Leave the team?', true, answer);
  expect(screen.getByRole('button', { name: 'Cancel' }).elements()).toEqual([]);
  await userEvent.keyboard('{Escape}');
  expect(document.querySelector('.ui-popup')).toBeNull();
  expect(answer).toHaveBeenCalledTimes(3);
});

test('a dialog closes by its header or its own button once, and the back key says nothing to its owner', async () => {
  const closed = vi.fn();
  const dialog = () => dialogPage({ title: 'Set PIN' }, 'Four digits');
  app.showDialog(dialog(), closed);
  await tap('Close');
  expect([heading(), closed.mock.calls.length]).toEqual(['Patients', 1]);

  const close = app.showDialog(dialog(), closed);
  close();
  close();
  expect([heading(), closed.mock.calls.length]).toEqual(['Patients', 2]);

  app.showDialog(dialog(), closed);
  app.goBack();
  expect([heading(), closed.mock.calls.length]).toEqual(['Patients', 2]);
  expect(document.querySelector('.ui-dialog')).toBeNull();
});

test('a component that is a dialog can be closed after it was drawn afresh, and ends with it', async () => {
  class TeamDialog extends ComponentBase<{ team: string }> {
    constructor() {
      super('TeamDialog', { templates: {}, uiBindings: { team: true } }, app, { team: 'Blue' });
      this.init();
    }
    override _render(): HTMLElement {
      return dialogPage({ title: this._data.team }, 'Members');
    }
  }
  const dialog = new TeamDialog();
  const closed = vi.fn();
  app.showDialog(dialog.render(), closed);
  dialog.data.team = 'Green';
  await expect.poll(heading).toBe('Green');
  await tap('Close');
  expect([heading(), closed.mock.calls.length]).toEqual(['Patients', 1]);
  expect(dialog.signal.aborted).toBe(true);

  const within = new TeamDialog();
  app.showDialog(dialogPage({ title: 'Settings' }, within.render()));
  app.goBack();
  expect(within.signal.aborted).toBe(true);
});

test.each([true, false])(
  'what has been drawn, awaited and then shown is there at once (started before: %s)',
  async isStarted => {
    class Labs extends ComponentBase<{ is_page: boolean }> {
      constructor(is_page: boolean) {
        super('Labs', { templates: {}, initList: [{ method: '_fetch' }] }, app, { is_page });
        if (isStarted) this.init();
      }
      _fetch(resolve: Resolve): void {
        this.timeout(resolve, 5);
      }
      override _render(): HTMLElement {
        return this.data.is_page
          ? dialogPage({ title: 'Labs' }, 'K 2.9')
          : markup`<div><h2>Labs</h2><p>K 2.9</p></div>`.toElement();
      }
    }
    for (const is_page of [true, false]) {
      const labs = new Labs(is_page);
      const element = labs.render();
      await labs.whenReady();
      if (is_page) app.showDialog(element);
      else app.showPopup(element);
      await shown('K 2.9');
      labs.destroy();
    }
    const unseen = new Labs(false);
    await unseen.whenReady();

    app.showPopup(new Labs(false).render());
    await expect.element(screen.getByRole('dialog', { name: 'Labs' }).first()).toBeVisible(); // shown while it loads
  },
);

test('one dialog answers for all requests that failed together', async () => {
  const ran: string[] = [];
  const fail = (name: string) =>
    app.showNetworkErrorDialog(
      () => ran.push(`retry ${name}`),
      () => ran.push(`leave ${name}`),
    );
  fail('list');
  fail('inbox');
  await tap('Try Again');
  expect(ran.splice(0)).toEqual(['retry list', 'retry inbox']);
  expect([heading(), app.listNetworkErrorDialogs]).toEqual(['Patients', []]);

  fail('list');
  await tap('Go back');
  fail('list');
  app.goBack();
  expect(ran.splice(0)).toEqual(['leave list', 'leave list']);

  // The dialog waits under a page that was opened over it, and that page's request fails too.
  fail('list');
  app.openPage(markup`<div class="ui-page"><h1>Message</h1></div>`.toElement());
  fail('message');
  await tap('Try Again');
  expect(ran.splice(0)).toEqual(['retry list', 'retry message']);
  app.goBack();
  expect(heading()).toBe('Patients');

  fail('list');
  app.resetHistory();
  fail('sign-in');
  expect(heading()).toBe('Sorry, we encountered a problem.');
  expect(app.listNetworkErrorDialogs).toHaveLength(1);
});

test('a retry that fails at once asks again', async () => {
  let attempts = 0;
  const load = () => {
    attempts++;
    if (attempts < 3) app.showNetworkErrorDialog(load, () => {});
  };
  load();
  await tap('Try Again');
  await shown('Network error.');
  await tap('Try Again');
  expect([attempts, heading()]).toEqual([3, 'Patients']);
});

test('the network-error dialog says what its caller wants, and keeps technical details aside', async () => {
  const ask = (options: Parameters<DAXELMobile['showNetworkErrorDialog']>[2]) =>
    app.showNetworkErrorDialog(
      () => {},
      () => {},
      options,
    );
  ask({
    error_title: 'No list.',
    default_buttons: { cancel_button_label: 'Log out' },
    response_obtained_from_request: '',
  });
  await shown('No list.');
  await shown('A network error ocurred when the app was trying to get information.');
  expect(screen.getByText('Show technical details...').elements()).toEqual([]);
  await tap('Log out');

  ask({ response_obtained_from_request: '{"status":"<b>FAIL</b>"}' });
  await shown('This was due to an API error retrieving the required data (FAIL status)');
  await expect.element(screen.getByText('{"status":"<b>FAIL</b>"}')).not.toBeVisible();
  await tap('Show technical details...');
  await shown('{"status":"<b>FAIL</b>"}');
  await tap('Hide technical details...');
  await expect.element(screen.getByText('{"status":"<b>FAIL</b>"}')).not.toBeVisible();
});

test('a notification takes the place of the one before and goes by itself', async () => {
  const closed = vi.fn();
  app.showNotification('Saved', { type: 'SUCCESS', timeout: 0, onCloseClick: closed });
  app.showNotification(markup`<p><b>Failed to save.</b></p>`, {
    type: 'ERROR',
    timeout: 0,
    onCloseClick: closed,
  });
  await shown('Failed to save.');
  expect(screen.getByText('Saved').elements()).toEqual([]);
  await expect.element(screen.getByRole('alert')).toHaveClass('ui-toast-error');
  await screen.getByText('Failed to save.').click();
  expect(closed).toHaveBeenCalledOnce();
  app.showNotification('Gone soon', { timeout: 50 });
  await expect.element(screen.getByText('Gone soon')).not.toBeInTheDocument();
});

test('the dialogs of a session that has ended leave, and call nobody', () => {
  const called = vi.fn();
  app.session = new Session();
  app.showNetworkErrorDialog(called, called);
  app.showPopup('Alert', true, '', null, called);
  app.endSession();
  expect(document.querySelector('.ui-page, .ui-popup')).toBeNull();
  expect(app.listNetworkErrorDialogs).toEqual([]);
  expect(called).not.toHaveBeenCalled();
});
