// Who is reached how: care teams, pagers and their carriers. What a page has brought to which device stands in `data.pages`.

import type { SiteConfig } from '../../src/app/session/sessionResources';
import type { CoverageRole, TeamDevice } from '../../src/contacts/coverage';
import type { TextPageCarrier, TextPageMessage, TextPageProviderDetails } from '../../src/contacts/resources';
import type { Hospital } from './Hospital';
import type { Handlers } from './handlers';
import { type Incoming, reply } from './http';
import type { Team } from './navigation';
import { HttpError, Refusal } from './refusals';
import type { RelayedPage } from './types';

/** A page that has arrived. */
interface ArrivedPage {
  /** The device's number or account, and its carrier. */
  to: string;
  message: string;
  callback: string;
}

const carrier = (name: string, address: string, send_type: string, relay = ''): TextPageCarrier => ({
  name,
  address,
  send_type,
  server_address: relay && `/relay/${relay}`,
  store_length: send_type === 'WCTP' ? 10 : 0,
  sender_id: send_type === 'API' ? 'sim-hospital' : '',
  security_code: send_type === 'API' ? 'sim-code' : '',
});

const [wctp, mail, chat] = ['@beeps.example', '@page.example', 'tigertext'];

export function seedContacts() {
  return {
    carriers: [
      carrier('Beeps', wctp, 'WCTP', 'beeps'),
      carrier('Page by Mail', mail, 'EMAIL'),
      carrier('Chat Pager', chat, 'API', 'chat'),
      carrier('Old Pagers', '@old.example', 'SNPP'),
      carrier('DAXEL', 'DAXEL', 'DAXEL'),
    ],
    pages: [] as ArrivedPage[],
  };
}

/** Part of the site's settings. The relays stand on the hospital's own server. */
export function pagingConfig({ address, data }: Hospital): SiteConfig {
  return {
    carriers: data.carriers.map(({ server_address, ...carrier }) => ({
      ...carrier,
      server_address: server_address && address + server_address,
    })),
  };
}

interface ContactRole extends Pick<CoverageRole, 'role_id' | 'role_contact_mode'> {
  role_name?: string;
  carrier?: string;
}

/** By role; the patient list doesn't know the last two. */
const contactRoles: ContactRole[] = [
  { role_id: 51, role_contact_mode: 'PRSNL' },
  { role_id: 52, role_contact_mode: 'HOTPAGER', carrier: wctp },
  { role_id: 53, role_contact_mode: 'HOTPAGERALTSHOW', carrier: mail },
  { role_id: 54, role_contact_mode: 'HOTPAGERALT', carrier: chat },
  { role_id: 55, role_contact_mode: 'HOTPAGERONLY', role_name: 'Rapid Response', carrier: wctp },
  { role_id: 56, role_contact_mode: 'ALTTEXT', role_name: 'Unit Desk' },
];

/** A pager, and one that nobody has verified. */
function devicesOf(team: number, role: ContactRole): TeamDevice[] {
  if (!role.carrier) return [];
  return ['Team pager', 'Spare pager'].map((device_name, index) => ({
    device_name: `${device_name} ${team}-${role.role_id}`,
    device_descr: index ? '' : 'Carried by whoever holds the role',
    device_number: `555${team}${role.role_id}00${index}`,
    device_type: 'PAGER',
    team_r_device_flex_id: team * 1000 + role.role_id * 10 + index,
    verified_ind: index ? 0 : 1,
    device_carrier: role.carrier ?? '',
  }));
}

/** A sub-team has the devices of its team. */
export function teamOf({ data }: Pick<Hospital, 'data'>, id: number | undefined): Team | undefined {
  return data.teams.find(({ code, subTeams }) =>
    [code, ...subTeams.map(it => it.code)].some(it => it === id),
  );
}

/** One team's roles with their devices, as its own settings tell of them. */
export function rolesWithDevices(team: Team) {
  return contactRoles.map(role => ({
    role_id: role.role_id,
    devices: devicesOf(team.code, role).map(device => ({ ...device })),
  }));
}

/** Providers are with the carriers in turn; every fifth has no pager. */
function pagerOf(providerId: number): { number: string; carrier: string } {
  const carrier = [wctp, mail, chat, '@old.example', ''][(providerId - 2001) % 5] ?? '';
  return { number: carrier && `555000${providerId}`, carrier };
}

function coverageRole(
  hospital: Hospital,
  team: number,
  subTeam: number,
  role: ContactRole,
  providerId: number,
): CoverageRole {
  const { teams, clinicians } = hospital.data;
  const provider = clinicians.find(({ userId }) => userId === providerId);
  const pager = provider ? pagerOf(provider.userId) : { number: '', carrier: '' };
  const known = teams.flatMap(({ roles }) => roles).find(({ role_id }) => role_id === role.role_id);
  return {
    role_id: role.role_id,
    role_name: known?.role_name ?? role.role_name ?? '',
    team_role_reltn_id: subTeam * 100 + role.role_id,
    role_contact_mode: role.role_contact_mode,
    role_alternate_contact_info: role.role_contact_mode === 'ALTTEXT' ? 'Desk: 555-0142\\nNights: <ask>' : '',
    assign_person_id: provider?.userId ?? 0,
    assign_full_name: provider?.fullName ?? '',
    assign_parent_entity_id: provider?.userId ?? 0,
    assign_name: provider?.fullName ?? '',
    assign_mobile_messaging_enabled_ind: provider?.messaging ? 1 : 0,
    assign_temp_ind: 0,
    temp_prsnl_until_dt_tm: '',
    assign_pager_number: pager.number,
    assign_pager_carrier: pager.carrier,
    assign_text_paging_enabled: pager.number ? 1 : 0,
    assign_additional_contact_info: provider ? `${provider.position}, office 4E` : '',
    // The rest of what is known of them stands in the team's own settings.
    devices: devicesOf(team, role).map(device => ({ ...device, device_number: '', device_carrier: '' })),
  };
}

/** Whom or what a page is for. */
function recipientOf(hospital: Hospital, recipient: Partial<TextPageMessage>): TextPageProviderDetails {
  const { users, clinicians } = hospital.data;
  const { recipient_id: id, team_id, team_r_device_flex_id: deviceId } = recipient;
  if (id) {
    const user = users.find(({ userId }) => userId === id);
    const name = clinicians.find(({ userId }) => userId === id)?.fullName ?? user?.prefs.full_name;
    if (!name) throw new Refusal(`No provider ${id}`);
    const own = { number: user?.prefs.pager ?? '', carrier: user?.prefs.carrier ?? '' };
    const pager = user ? own : pagerOf(id);
    return {
      full_name: name,
      login: user?.username ?? `u${id}`,
      carrier_account: pager.number,
      carrier_address: pager.carrier,
    };
  }
  const team = teamOf(hospital, team_id);
  const device = team && contactRoles.flatMap(role => devicesOf(team.code, role));
  const found = device?.find(({ team_r_device_flex_id }) => team_r_device_flex_id === deviceId);
  if (!found) throw new Refusal(`Team ${team_id} has no device ${deviceId}`);
  return {
    full_name: found.device_name,
    login: '',
    carrier_account: found.device_number,
    carrier_address: found.device_carrier,
  };
}

export const contactHandlers = {
  '/team/coverage/get': ({ person_id, encntr_id }, hospital) => {
    const rows = hospital.data.rows.filter(
      row => row.encntr_id === encntr_id && (!person_id || row.person_id === person_id),
    );
    return {
      patient_name: rows[0]?.patient_name ?? '',
      teams: rows.flatMap((row, index) => {
        const { team_id } = row;
        if (team_id === '') return [];
        return {
          facility_name: row.facility,
          service_cd: row.service_cd,
          service_name: row.service,
          team_id,
          team_name: row.team,
          sub_team_id: row.sub_team_id || team_id,
          sub_team_name: row.sub_team_id ? 'Interns' : '-',
          primary_ind: index === 0 ? 1 : 0,
          roles: contactRoles.map(role => {
            const held = row.roles.find(({ role_id }) => role_id === role.role_id);
            return coverageRole(
              hospital,
              team_id,
              row.sub_team_id || team_id,
              role,
              held?.assign_parent_entity_id ?? 2002,
            );
          }),
        };
      }),
    };
  },

  '/contacts/team_service/get': ({ team_id }) => ({
    public_contact:
      team_id % 2
        ? 'Ward desk: 555-0100\\r\\nFamily room <4E>: 555-0101\\r\\nWeekends & nights: 555-0102'
        : ' ',
  }),

  '/text_pages/provider/details/get': (request, hospital) =>
    recipientOf(hospital, 'provider_id' in request ? { recipient_id: request.provider_id } : request),

  '/pt_list/text_page/send': (message, hospital) => {
    const { carrier_account, carrier_address } = recipientOf(hospital, message);
    hospital.data.pages.push({
      to: carrier_account + carrier_address,
      message: message.message,
      callback: message.callback_num,
    });
    return { status: 'OK' };
  },

  '/text_pages/log/add': () => ({}),

  '/user/pager/verify': ({ user_id, pager_verify_code }, hospital) => {
    const { prefs } = hospital.user(user_id);
    const isRight = pager_verify_code !== '' && String(prefs.pager_verify_code) === pager_verify_code;
    if (isRight) prefs.pager_verified = 'YES';
    return { verified_ind: isRight ? 1 : 0 };
  },

  '/text_page/verify/get': ({ pager_name, verify_code }) => ({
    verify_message: `The code for ${pager_name} is ${verify_code}`,
  }),
} satisfies Partial<Handlers>;

/** `/hospital/DEMO/relay/beeps`: a carrier's own server. It takes pages as a form of forms. */
export async function answerRelay(hospital: Hospital, incoming: Incoming): Promise<Response> {
  if (incoming.method !== 'POST') throw new HttpError(405);
  const form = Object(await incoming.read()) as Record<keyof RelayedPage, string>;
  const request = Object.fromEntries(
    Object.entries(form).map(([name, record]) => [name, Object.fromEntries(new URLSearchParams(record))]),
  ) as unknown as RelayedPage;
  const answer = await hospital.carryOut({ resource: 'POST /relay', request, ...incoming.record }, () => {
    const { options, carrier_details, message, recipient } = request;
    if (options.send_type === 'API' && carrier_details?.field_2 !== 'sim-code')
      return { status: 'FAIL', message: 'Unknown sender' };
    hospital.data.pages.push({
      to: `${recipient.carrier_account}${recipient.carrier_address}`,
      message: message.message ?? '',
      callback: message.callback_num ?? '',
    });
    return { status: 'OK', data: { trackingNumber: `T${1000 + hospital.data.pages.length}` } };
  });
  return reply(200, answer);
}
