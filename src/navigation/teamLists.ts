import type { DAXELMobile } from '../app/DAXELMobile';
import type { NavFilterEntry } from '../app/navFilter';
import type { ReplyOf, RequestOf } from '../app/Resources';
import { numberOf, recordsOf, textOf } from '../app/reading';
import type { TeamItem } from './TeamLevel';

type ListResource = '/facility/list/get' | '/service/list/get' | '/team/list/get' | '/sub_team/list/get';

/** What there is to choose. Lists that came before are answered from the session's memory. */
function askForList<R extends ListResource, Code>(
  app: DAXELMobile,
  resource: R,
  request: RequestOf<R>,
  read: (reply: ReplyOf<R>) => TeamItem<Code>[],
): Promise<TeamItem<Code>[]> {
  return new Promise((resolve, reject) => {
    // Read within the callback: an answer that can't be read fails there, and isn't remembered.
    app.apiCall(true, resource, request, reply => resolve(read(reply)), reject, true);
  });
}

function items<Code>(list: unknown, readCode: (code: unknown) => Code, parent = ''): TeamItem<Code>[] {
  if (!Array.isArray(list)) throw new Error('The answer holds no list.');
  return recordsOf(list).map(entry => ({
    code: readCode(entry.code),
    name: textOf(entry.name),
    parent: textOf(entry[parent]),
  }));
}

/** The hospital gets the last chosen first. */
const codes = (entries: NavFilterEntry[]) =>
  entries
    .map(({ code }) => code)
    .reverse()
    .join();

export function _getFacilityList(app: DAXELMobile): Promise<TeamItem<string>[]> {
  return askForList(app, '/facility/list/get', {}, reply => items(reply.facility_list, textOf));
}

export async function _getServiceList(
  app: DAXELMobile,
  facilities: NavFilterEntry<string>[],
): Promise<TeamItem<number>[]> {
  if (facilities.length === 0) return [];
  const names = facilities.map(({ name }) => `'${name.replaceAll("'", "''")}'`);
  return askForList(app, '/service/list/get', { facility_name_list: names.reverse().join() }, reply =>
    items(reply.service_list, numberOf, 'facility_name'),
  );
}

export async function _getTeamList(
  app: DAXELMobile,
  services: NavFilterEntry[],
): Promise<TeamItem<number>[]> {
  if (services.length === 0) return [];
  return askForList(app, '/team/list/get', { service_list: codes(services) }, reply =>
    items(reply.team_list, numberOf, 'service_name'),
  );
}

/** "None" stands for the team as a whole, and is shown as "All". */
export async function _getSubTeamList(
  app: DAXELMobile,
  teams: NavFilterEntry[],
): Promise<TeamItem<number>[]> {
  if (teams.length === 0) return [];
  return askForList(app, '/sub_team/list/get', { team_list: codes(teams) }, reply =>
    items(reply.sub_team_list, numberOf, 'parent_team_name').map(item =>
      item.name === 'None' ? { ...item, name: 'All' } : item,
    ),
  );
}
