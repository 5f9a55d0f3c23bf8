// For tests: what waits in the folders of the simulated hospital.
import type { DAXELMobile } from '../app/DAXELMobile';
import { ask } from '../app/requests/ask';
import type { FolderType } from '../inbox/resources';
import { type MessageCenterItem, readItem } from '../messagecenter/records';

export async function itemsIn(app: DAXELMobile, type: FolderType): Promise<MessageCenterItem[]> {
  const all = { type, mobile_message_center_lookback_days: -1 };
  const { list } = await ask(app, '/message_center/folder/get', all);
  return list.map(readItem);
}
