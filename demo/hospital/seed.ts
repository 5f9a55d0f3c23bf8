// What a hospital knows when it opens; the same at each start, dates relative to today.
// An area adds its own records: a function in its file, a line here, and handlers read them from `hospital.data`.
import { seedContacts } from './contacts';
import { seedConversations } from './conversations';
import { seedElements } from './elements';
import { seedHandoff } from './handoff';
import { seedInbox } from './inbox';
import { seedLocks } from './messageCenter';
import { chooseTeams, seedNavigation } from './navigation';
import { encountersOf, seedPatients } from './patients';
import { seedPlans } from './plans';
import { seedHistories } from './reminders';
import { seedSession } from './session';
import { seedSubscriptions } from './subscriptions';
import { encountersElsewhere, seedTeams } from './teams';

export function seed() {
  const navigation = seedNavigation();
  const patients = seedPatients(navigation.teams);
  const session = seedSession();
  const data = {
    ...session,
    ...navigation,
    ...patients,
    ...seedTeams(patients.rows),
    ...seedInbox(patients.rows),
    ...seedHistories(),
    ...seedLocks(),
    ...seedHandoff(),
    ...seedContacts(),
    ...seedConversations({ ...session, ...navigation }, patients.rows),
    ...seedElements(),
    ...seedSubscriptions(),
    ...seedPlans(),
  };
  data.encounters.push(...encountersOf(data.rows), ...encountersElsewhere(data.people, data.rows));
  chooseTeams(data.users, navigation);
  return data;
}

export type HospitalData = ReturnType<typeof seed>;
