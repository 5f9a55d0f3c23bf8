import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import type { Asker } from '../app/requests/ask';
import { store } from '../app/requests/store';
import { confirmItems } from './confirmItems';
import { labelOf, type Named, refreshAfter } from './named';
import { readFolder } from './readFolder';
import type { MessageCenterItem } from './records';

export interface ResultToEndorse extends Named {
  event_id: number;
}

/** Names all results before they are endorsed, and once the patient whose they are. */
export async function confirmEndorsement(
  app: DAXELMobile,
  results: readonly ResultToEndorse[],
  remark = '',
): Promise<boolean> {
  const reason = await confirmItems(app, {
    title: 'Endorse result',
    text: `You are going to endorse ${results.length} result(s), are you sure? ${remark}`,
    items: results.map((result, index) => (index === 0 ? result : { ...result, patient_name: '' })),
  });
  return reason !== undefined;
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
    items: results.map(result => ({
      ...result,
      id: result.event_id,
      name: labelOf(result),
      encntr_id: result.encounter_id,
    })),
    idName: 'event_id',
    needsStatus: true,
    look: asked => findEndorsed(parent, task_id, asked),
  });
  refreshAfter(parent, items);
  return items;
}

/** An item may be a single result itself. */
export function resultsIn(item: MessageCenterItem): { event_id: number }[] {
  return item.events.length > 0 ? item.events : [item];
}

/** Those of an item's results that no longer wait. */
export async function findEndorsed<R extends Pick<ResultToEndorse, 'event_id' | 'folder'>>(
  app: DAXELMobile,
  task_id: number,
  results: readonly R[],
): Promise<R[]> {
  const items = await readFolder(app, results[0]?.folder || 'RESULTS');
  const waiting = items.filter(item => item.task_id === task_id).flatMap(resultsIn);
  return results.filter(({ event_id }) => !waiting.some(it => it.event_id === event_id));
}
