/*
 * Keeps the facilities, services, teams and clinicians that users choose from, and answers the
 * requests that list, search and save them. seedNavigation builds the data; chooseTeams then needs
 * it, along with the users, to fill in earlier choices. Both a seeded choice and one sent by the
 * app pass as text through saveChoice, which writes the filter and what follows from it into the
 * user's preferences. The lists are filtered from the same data at each request.
 */
import { type NavFilter, readNavFilter, writeNavFilter } from '../../src/app/navFilter';
import type { UserPrefs } from '../../src/app/session/sessionResources';
import type { Handlers, ServerHandlers } from './handlers';
import { Refusal } from './refusals';
import type { User } from './session';
import { type Clinician, clinicians } from './staff';

/**
 * Names repeat across facilities, as with 'Medicine', so the code is what identifies a service.
 * The facility is referred to by its name, which must match an entry in facilities exactly.
 */
interface Service {
  code: number;
  name: string;
  facility_name: string;
}

interface TeamRole {
  role_id: number;
  role_type: string;
  role_name: string;
  /** 0 simple sign-out, 1 by shift, 2 from a schedule; without it the role cannot be signed out. */
  copy_role_from_sch_ind?: number;
  /** Who gets the role of a new patient. */
  provider_id: number;
}

/**
 * Holds the service object itself, shared with other teams of that service; choiceOf relies on
 * this to leave out repeats. In the seed, the first sub-team has the team's own code.
 */
export interface Team {
  code: number;
  name: string;
  service: Service;
  subTeams: { code: number; name: string }[];
  roles: TeamRole[];
  /** Whom the team refuses the charts, or the list too. */
  closed?: 'charts' | 'list';
  /** Users on the team. */
  members: Set<number>;
}

const mainCampus = 'Main Campus';
const stBrigids = "St. Brigid's";
const riverside = 'Riverside Clinic';

const service = (code: number, name: string, facility_name: string): Service => ({
  code,
  name,
  facility_name,
});

/**
 * These four are patterns: roles() copies them for each team, so a provider set on one team's role
 * does not show on another's. Provider 0 matches the 'No Provider' entry of the sign-out list.
 */
const contact = { role_id: 51, role_type: 'PRIMARY_CONTACT', role_name: 'Primary Contact', provider_id: 0 };
const attending = { role_id: 52, role_type: 'TEAM_ATTENDING', role_name: 'Team Attending', provider_id: 0 };
const night = { role_id: 53, role_type: 'NIGHT_COVERAGE', role_name: 'Night Coverage', provider_id: 0 };
const student = { role_id: 54, role_type: 'STUDENT', role_name: 'Medical Student', provider_id: 0 };

/** All ways of signing out occur; the attendings of two teams of one service are signed out differently. */
const roles = (attendingSignOut: number): TeamRole[] => [
  { ...contact, copy_role_from_sch_ind: 0 },
  { ...attending, copy_role_from_sch_ind: attendingSignOut },
  { ...night, copy_role_from_sch_ind: 2 },
  { ...student },
];

/**
 * Creates everything anew at each call, and a separate member set for each team that has members,
 * so that joining or leaving one team does not touch the others.
 */
export function seedNavigation() {
  const medicine = service(21, 'Medicine', mainCampus);
  const surgery = service(22, 'Surgery', mainCampus);
  const cardiology = service(23, 'Cardiology', mainCampus);
  const medicineWest = service(24, 'Medicine', stBrigids);
  const pediatrics = service(25, 'Pediatrics', stBrigids);
  const wholeHouse = service(26, 'Hospital Medicine', riverside);
  const everyone = () => new Set([1001, 1002, 1003]);
  /** The team itself, among its sub-teams. */
  const whole = (code: number) => ({ code, name: 'None' });

  return {
    facilities: [
      { code: '101,102', name: mainCampus, building_cd_list: '1,2' },
      { code: '103', name: stBrigids, building_cd_list: '3' },
      { code: '104', name: riverside, building_cd_list: '4' },
    ],
    services: [medicine, surgery, cardiology, medicineWest, pediatrics, wholeHouse],
    teams: [
      {
        code: 31,
        name: 'Medicine Blue',
        service: medicine,
        subTeams: [whole(31), { code: 42, name: 'Interns' }],
        roles: roles(0),
        members: everyone(),
      },
      {
        code: 32,
        name: 'Medicine Gold',
        service: medicine,
        subTeams: [whole(32), { code: 44, name: 'Nights' }],
        roles: roles(1),
        members: everyone(),
      },
      {
        code: 33,
        name: 'Trauma',
        service: surgery,
        subTeams: [whole(33)],
        roles: roles(0),
        closed: 'charts',
        members: new Set(),
      },
      {
        code: 34,
        name: 'Heart Failure',
        service: cardiology,
        subTeams: [whole(34)],
        roles: roles(0),
        members: everyone(),
      },
      {
        code: 35,
        name: 'Medicine West',
        service: medicineWest,
        subTeams: [whole(35)],
        roles: roles(0),
        closed: 'list',
        members: new Set(),
      },
      {
        code: 36,
        name: 'Pediatrics',
        service: pediatrics,
        subTeams: [whole(36)],
        roles: roles(0),
        members: everyone(),
      },
      {
        code: 37,
        name: 'Whole House',
        service: wholeHouse,
        subTeams: [whole(37)],
        roles: roles(0),
        members: everyone(),
      },
    ] satisfies Team[] as Team[],
    clinicians: clinicians(),
  };
}

type Navigation = ReturnType<typeof seedNavigation>;

/** The choice of these teams, with their services and facilities. */
function choiceOf({ facilities, teams }: Navigation, codes: number[]): NavFilter {
  const chosen = teams.filter(team => codes.includes(team.code));
  // The Set drops repeats by object identity, which works because teams of a service hold the same
  // object. Teams 31 to 34 give three services, Medicine once, and one facility, Main Campus.
  const services = [...new Set(chosen.map(team => team.service))];
  const names = new Set(services.map(({ facility_name }) => facility_name));
  return {
    facility: facilities.filter(({ name }) => names.has(name)).map(({ name, code }) => ({ name, code })),
    service: services.map(({ name, code }) => ({ name, code })),
    team: chosen.map(({ name, code }) => ({ name, code })),
    subteam: [],
  };
}

/** What users have chosen before. Those who are not named have yet to choose. */
const savedChoices: Record<string, number[]> = {
  demo: [31, 32, 33, 34],
  /** Five hundred patients. */
  busy: [37],
};

export function chooseTeams(users: User[], data: Navigation): void {
  for (const { username, prefs } of users) {
    // A user without an entry keeps the preferences unchanged, with no choice saved.
    const codes = savedChoices[username];
    // Written out as text and read back in saveChoice, so seeded choices have the same form as
    // those the app sends.
    if (codes) saveChoice(prefs, writeNavFilter(choiceOf(data, codes)), data);
  }
}

/** Saves a choice of teams, and what the preferences say because of it. */
function saveChoice(prefs: UserPrefs, text: string, data: Navigation): void {
  // Facilities are taken over as the text has them. Services and teams are looked up by code, so a
  // code unknown to the data drops out and names come from the data, not from the request.
  const { facility, service, team } = readNavFilter(text);
  const codes = (entries: { code: number }[]) => new Set(entries.map(({ code }) => code));
  const services = data.services.filter(({ code }) => codes(service).has(code));
  const teams = data.teams.filter(({ code }) => codes(team).has(code));
  // The newest choice goes to the front of the history and earlier ones stay behind it. Assigning
  // to the existing object keeps the other preferences.
  Object.assign(prefs, {
    nav_history: [{ nav_filter: text }, ...(prefs.nav_history ?? [])],
    nav_fac_service: services.map(({ code, name, facility_name }) => ({
      facility: facility_name,
      service: name,
      service_cd: code,
    })),
    facility_list: facility,
    service_list: services,
    team_list: teams.map(({ code, name, service }) => ({ code, name, service_name: service.name })),
  } satisfies UserPrefs);
}

/**
 * "31,32" becomes the set of 31 and 32. Comparing numbers keeps 3 from matching inside 31, as a
 * search in the text would.
 */
const codesIn = (text: string) => new Set(text.split(',').map(Number));

/** 'B','St. Brigid''s' */
function namesIn(text: string): Set<string> {
  // Takes what stands between single quotes, where a doubled quote is part of the name, and then
  // makes it single: the example gives B and St. Brigid's. Splitting at commas would break a name
  // that contains one.
  return new Set([...text.matchAll(/'((?:[^']|'')*)'/g)].map(([, name = '']) => name.replaceAll("''", "'")));
}

/**
 * Applied to both the terms and the names, so case, spaces and punctuation do not matter: "d'orv"
 * becomes DORV and finds "D'Orvelle", which becomes DORVELLE.
 */
const searchForm = (text: string) => text.toUpperCase().replace(/\W/g, '');

function searchEntry({ userId, fullName, position, messaging }: Clinician) {
  return {
    person_id: userId,
    person_name: fullName,
    full_name: fullName,
    position,
    mobile_messaging_enabled_ind: messaging ? 1 : 0,
  };
}

/**
 * The first four narrow the choice step by step: names of facilities give services, codes of
 * services give teams, and codes of teams give sub-teams. The app sends the earlier step's choice
 * with each request as comma-separated text. The sign-out list has the recent clinicians and the
 * user who asks, even if not recent.
 */
export const navigationHandlers = {
  '/facility/list/get': (_request, { data }) => ({ facility_list: data.facilities }),

  '/service/list/get': ({ facility_name_list }, { data }) => ({
    service_list: data.services.filter(({ facility_name }) => namesIn(facility_name_list).has(facility_name)),
  }),

  '/team/list/get': ({ service_list }, { data }) => ({
    team_list: data.teams
      .filter(({ service }) => codesIn(service_list).has(service.code))
      .map(({ code, name, service }) => ({ code, name, service_name: service.name })),
  }),

  '/sub_team/list/get': ({ team_list }, { data }) => ({
    sub_team_list: data.teams
      .filter(({ code }) => codesIn(team_list).has(code))
      .flatMap(team => team.subTeams.map(subTeam => ({ ...subTeam, parent_team_name: team.name }))),
  }),

  '/user/nav_filter/update': ({ user_id, nav_filter }, hospital) => {
    // Refused before saving, so an empty filter does not replace the earlier choice.
    if (!nav_filter) throw new Refusal('No nav_filter');
    saveChoice(hospital.user(user_id).prefs, nav_filter, hospital.data);
    return {};
  },

  '/pt_list/sign_out/providers/get': ({ user_id }, { data }) => ({
    provider_list: [
      { person_id: 0, full_name: 'No Provider', mobile_messaging_enabled_ind: 0 },
      ...data.clinicians.filter(({ userId, recent }) => recent || userId === user_id).map(searchEntry),
    ],
  }),

  '/provider/search': ({ terms, physicians_only, inhouse_only }, { data }) => {
    // The first term is the start of the last name, the second that of the first name. A missing
    // term becomes empty text, which each name starts with, so it restricts nothing.
    const [last = '', first = ''] = terms.map(({ term }) => searchForm(term));
    return {
      providers: data.clinicians
        .filter(({ physician, inHouse }) => (physician || !physicians_only) && (inHouse || !inhouse_only))
        .filter(({ fullName }) => {
          // Split before the conversion, as searchForm would remove the comma that parts last name
          // from first.
          const [lastName = '', firstName = ''] = fullName.split(', ').map(searchForm);
          return lastName.startsWith(last) && firstName.startsWith(first);
        })
        .map(searchEntry),
    };
  },
} satisfies Partial<Handlers>;

/**
 * Clinicians without an availability are left out of the answer, even when asked for. A status in
 * the user's own preferences comes before the clinician's seeded one, and an entry in presence is
 * spread last, so its fields override both.
 */
export const navigationServerHandlers = {
  'POST /users': ({ users }, { data }) =>
    data.clinicians
      .filter(({ userId, availability }) => availability && users.includes(userId))
      .map(({ userId, availability }) => ({
        user_id: userId,
        availability_status:
          data.users.find(user => user.userId === userId)?.prefs.availability_status ??
          availability ??
          'OFFLINE',
        avatar_file: data.avatars.has(userId) ? `${userId}.jpg` : null,
        ...data.presence.get(userId),
      })),
} satisfies Partial<ServerHandlers>;
