import dayjs from 'dayjs';
import type { Asker } from '../app/requests/ask';
import { store } from '../app/requests/store';
import { labelOf, type Named } from './folderActions';
import { readFolder } from './readFolder';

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
      const items = await readFolder(parent, 'RESULTS');
      const waiting = items.find(item => item.task_id === task_id)?.events ?? [];
      return asked.filter(({ id }) => !waiting.some(({ event_id }) => event_id === id));
    },
  });
  return items;
}
