import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fields, issueOptions } from '../../demo/hospital/fields';
import type { AnyResource } from '../../demo/hospital/types';
import { DMNotifyComponent } from '../alerts/DMNotifyComponent';
import type { DAXELMobile } from '../app/DAXELMobile';
import { DMHandoffInputEventList } from '../fields/DMHandoffInputEventList';
import { DMHandoffInputHistoryList } from '../fields/DMHandoffInputHistoryList';
import type { ComponentBase } from '../framework';
import { DMHandoffTaskList } from '../handoff/DMHandoffTaskList';
import { DMHandoffIssuePlanList } from '../plans/DMHandoffIssuePlanList';
import { samplePlace } from '../testing/samplePlace';
import { show } from '../testing/showComponent';
import { signedInApp } from '../testing/signedInApp';

const answered = (reply: object) => ({ status: 200, body: { status: 'OK', data: { k7r_data_out: reply } } });

const openTasks = (app: DAXELMobile) =>
  show(new DMHandoffTaskList(app, samplePlace('Tasks', { element_type_id: 313, storage_level: 'TEAM' })));

const textsOf = ({ jqDom }: { jqDom: HTMLElement }) =>
  [...jqDom.querySelectorAll<HTMLTextAreaElement>('textarea:not([placeholder^="Add "])')].map(it => it.value);

test('who writes in a task goes on in mid-word when its due time changes, also on the screen', async () => {
  const { app, hospital } = await signedInApp();
  const list = await openTasks(app);
  const area = [...list.jqDom.querySelectorAll('textarea')].find(({ value }) => value.startsWith('Repeat'));
  await userEvent.fill(area ?? list.jqDom, 'Daily weight at sev');
  const { tasks = [], ...others } = list._data.data_element ?? {};
  const due = tasks.map(task => ({ ...task, due_date: '05-05-2031 10:00:00', upcoming_ind: 1 }));
  await hospital.fail('/pt_data/task_list/get', answered({ ...others, tasks: due }));
  await list._fetchValue();
  await list.whenReady();
  await userEvent.keyboard('en');
  expect(textsOf(list)).toContain('Daily weight at seven');
  expect(area?.closest('li')?.textContent).toContain('05-05-2031 10:00');
});

test('a subscription that was renewed after its bin was tapped is not deleted unread', async () => {
  const { app, hospital } = await signedInApp();
  const place = { ...samplePlace('Alerts'), is_from_patient_handoff: true };
  const list = await show(new DMNotifyComponent(app, place));
  list.field('[aria-label="Delete Potassium"]').click();
  const subscription = {
    subscribe_id: 101,
    parent_entity_desc: 'Potassium',
    updt_dt_tm: '05-05-2031 10:00:00',
  };
  await hospital.fail('/subscriptions/read', answered({ subscriptions: [subscription] }));
  await expect(list.save()).rejects.toThrow('Alerts');
  await list.whenReady();
  expect(list.field('[aria-label="Delete Potassium"]').isConnected).toBe(true);
  await expect.element(page.getByText('Somebody else has changed this meanwhile.')).toBeVisible();
  expect(await hospital.received('/subscriptions/delete')).toEqual([]);
});

/** The same numbers each time, up to a limit. */
function dice(seed: number): (sides: number) => number {
  let state = seed;
  return sides => {
    state = (state * 48_271) % 0x7fffffff;
    return state % sides;
  };
}

interface List extends ComponentBase<{ unsaved_changes: boolean }> {
  save(): Promise<void>;
}

const place = ({ element_type_id, ...options }: { element_type_id: number }, zeros: string) => ({
  ...options,
  element_type_id: `${zeros}${element_type_id}`, // under another name they don't hear of one another
});

const lists: [string, (app: DAXELMobile, zeros: string) => List, AnyResource][] = [
  [
    'a history',
    (app, zeros) => new DMHandoffInputHistoryList(app, samplePlace('List', place(fields.history, zeros))),
    '/pt_data/input/update',
  ],
  [
    'events',
    (app, zeros) => new DMHandoffInputEventList(app, samplePlace('List', place(fields.events, zeros))),
    '/pt_data/input/update',
  ],
  [
    'tasks',
    (app, zeros) => new DMHandoffTaskList(app, samplePlace('List', place({ element_type_id: 313 }, zeros))),
    '/pt_data/task_list/update',
  ],
  [
    'issues',
    (app, zeros) =>
      new DMHandoffIssuePlanList(app, samplePlace('List', place(fields.issues, zeros), issueOptions)),
    '/pt_data/input/update',
  ],
];

test.for(lists)(
  '%s that two people write in, over a bad line: nothing is lost, and nothing twice',
  async ([, make, update]) => {
    for (const seed of [1, 2, 3]) {
      const { app, hospital } = await signedInApp();
      const roll = dice(seed * 7919);
      const writers = [await show(make(app, '')), await show(make(app, '')), await show(make(app, '0'))];
      const steps: string[] = [];
      const expected = new Set(textsOf(writers[0] ?? { jqDom: document.body }).filter(Boolean));
      for (let step = 0; step < 20; step++) {
        const who = roll(writers.length);
        const list = writers[who];
        if (!list) continue;
        const bins = [...list.jqDom.querySelectorAll<HTMLElement>('[aria-label^="Delete"]')];
        const act = roll(6);
        if (act < 2) {
          const text = `${'ABC'[who]}${step}`;
          list.field('[placeholder^="Add new"]').focus();
          await userEvent.keyboard(text);
          list.field('.k7r-dm-add').click();
          expected.add(text);
          steps.push(`adds ${text}`);
        } else if (act === 2 && bins.length > 0) {
          const bin = bins[roll(bins.length)];
          const text = bin?.ariaLabel?.replace(/^Delete:? /, '') ?? '';
          bin?.click();
          expected.delete(text);
          steps.push(`${'ABC'[who]} deletes ${text}`);
        } else {
          const failure = [{ lost: true }, { lost: true }, { cut: true }, { refused: 'Locked' }, undefined][
            roll(5)
          ];
          const lift = failure && (await hospital.fail(update, { ...failure, times: 1 }));
          const outcome = await list.save().then(
            () => 'saves',
            () => 'fails to save',
          );
          await lift?.();
          steps.push(`${'ABC'[who]} ${outcome} ${JSON.stringify(failure)}`);
        }
        await list.whenReady();
      }
      for (const list of writers) await list.save();
      const texts = textsOf(await show(make(app, '00'))).filter(Boolean);
      expect(texts.toSorted(), steps.join('\n')).toEqual([...expected].toSorted());
    }
  },
);
