import dayjs from 'dayjs';
import { type Asker, ask } from '../app/requests/ask';
import { recordsOf } from '../app/requests/reading';
import { store } from '../app/requests/store';
import { labelOf, type Named } from './folderActions';
import { readItem } from './records';

export interface ResultToEndorse extends Named {
  event_id: number;
}

/** What has become of each result of an item. */
export async function endorseResults(
  asker: Asker,
  task_id: number,
  results: readonly ResultToEndorse[],
  comments: string,
) {
  const { parent } = asker;
  const request = (open: readonly ResultToEndorse[]) => ({
    action_person_id: parent.userId ?? 0,
    action_dt_tm: dayjs().format('MM/DD/YYYY HH:mm:ss'),
    comments,
    list: open.map(({ event_id }) => ({ event_id })),
  });
  const { items } = await store(asker, '_endorseEvents', '/message_center/results_fyi/endorse', request, {
    items: results.map(result => ({ ...result, id: result.event_id, name: labelOf(result) })),
    idName: 'event_id',
    needsStatus: true,
    look: async asked => {
      const all = { type: 'RESULTS', mobile_message_center_lookback_days: -1 } as const;
      const { list } = await ask(parent, '/message_center/folder/get', all);
      const waiting =
        recordsOf(list)
          .map(readItem)
          .find(item => item.task_id === task_id)?.events ?? [];
      return asked.filter(({ id }) => !waiting.some(({ event_id }) => event_id === id));
    },
  });
  return items;
}
