import type { DAXELMobile } from '../app/DAXELMobile';
import type { NavFilterEntry } from '../app/navFilter';
import type { ReplyOf, RequestOf } from '../app/requests/Resources';
import { numberOf, recordsOf, textOf } from '../app/requests/reading';
import type { TeamItem } from './TeamLevel';

type ListResource = '/facility/list/get' | '/service/list/get' | '/team/list/get' | '/sub_team/list/get';

/** What there is to choose. Lists that came before are answered from the session's memory. */
function askForList<R extends ListResource, Code>(
  app: DAXELMobile,
  resource: R,
  request: RequestOf<R>,
  read: (reply: ReplyOf<R>) => TeamItem<Code>[],
  signal?: AbortSignal,
): Promise<TeamItem<Code>[]> {
  return new Promise((resolve, reject) => {
    // Read within the callback: an answer that can't be read fails there, and isn't remembered.
    app.apiCall(true, resource, request, reply => resolve(read(reply)), reject, true, { signal });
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

export function _getFacilityList(app: DAXELMobile, signal?: AbortSignal): Promise<TeamItem<string>[]> {
  return askForList(app, '/facility/list/get', {}, facilityItems, signal);
}

/** The facilities of an answer. */
export function facilityItems({ facility_list }: ReplyOf<'/facility/list/get'>): TeamItem<string>[] {
  return items(facility_list, textOf);
}

export async function _getServiceList(
  app: DAXELMobile,
  facilities: NavFilterEntry<string>[],
  signal?: AbortSignal,
): Promise<TeamItem<number>[]> {
  if (facilities.length === 0) return [];
  const names = facilities.map(({ name }) => `'${name.replaceAll("'", "''")}'`);
  return askForList(
    app,
    '/service/list/get',
    { facility_name_list: names.reverse().join() },
    reply => items(reply.service_list, numberOf, 'facility_name'),
    signal,
  );
}

export async function _getTeamList(
  app: DAXELMobile,
  services: NavFilterEntry[],
  signal?: AbortSignal,
): Promise<TeamItem<number>[]> {
  if (services.length === 0) return [];
  return askForList(
    app,
    '/team/list/get',
    { service_list: codes(services) },
    reply => items(reply.team_list, numberOf, 'service_name'),
    signal,
  );
}

/** "None" stands for the team as a whole; `wholeTeam` is what it is called here. */
export async function _getSubTeamList(
  app: DAXELMobile,
  teams: NavFilterEntry[],
  signal?: AbortSignal,
  wholeTeam = 'All',
): Promise<TeamItem<number>[]> {
  if (teams.length === 0) return [];
  return askForList(
    app,
    '/sub_team/list/get',
    { team_list: codes(teams) },
    reply =>
      items(reply.sub_team_list, numberOf, 'parent_team_name').map(item =>
        item.name === 'None' ? { ...item, name: wholeTeam } : item,
      ),
    signal,
  );
}
