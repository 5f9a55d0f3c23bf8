import type { DAXELMobile } from '../app/DAXELMobile';
import { ask } from '../app/requests/ask';
import { recordsOf } from '../app/requests/reading';
import { type MessageCenterItem, readItem } from './records';

/** All that waits in a folder now, however old or of the last `days`. What is done has left it. */
export async function readFolder(app: DAXELMobile, type: string, days = -1): Promise<MessageCenterItem[]> {
  const request = { type, mobile_message_center_lookback_days: days };
  const { list } = await ask(app, '/message_center/folder/get', request);
  return recordsOf(list).map(item => readItem(item, type));
}
