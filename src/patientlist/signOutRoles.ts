import type { PatientRoleRecord, PatientRowRecord } from '../records/records';

/** 'mixed': the selected patients' teams sign the role out in different ways. Empty: in no way. */
export type SignoutType = 'simple' | 'shift' | 'schedule' | 'mixed' | '';

/** A role that the selected patients hold. */
export interface SignOutRole extends PatientRoleRecord {
  signoutType: SignoutType;
  /** Why it can't be signed out here. */
  signoutMessage: string;
  /** Those of the selected who hold the role. */
  patients: PatientRowRecord[];
}

/** The roles of the selected patients: one patient's in their own order, those of several by `role_id`. */
export function signOutRoles(rows: readonly PatientRowRecord[]): SignOutRole[] {
  const holders = new Map<
    number,
    { role: PatientRoleRecord; patients: PatientRowRecord[]; types: Set<number | undefined> }
  >();
  for (const row of rows) {
    for (const role of row.roles) {
      const held = holders.get(role.role_id) ?? { role, patients: [], types: new Set() };
      holders.set(role.role_id, held);
      held.types.add(role.copy_role_from_sch_ind);
      if (!held.patients.includes(row)) held.patients.push(row);
    }
  }
  const roles = [...holders.values()].map(({ role, patients, types }): SignOutRole => {
    const signoutType = types.size > 1 && rows.length > 1 ? 'mixed' : typeOf(role);
    return { ...role, signoutType, signoutMessage: refusal(signoutType, role.role_name), patients };
  });
  return rows.length > 1 ? roles.sort((a, b) => a.role_id - b.role_id) : roles;
}

function typeOf({ copy_role_from_sch_ind: type }: PatientRoleRecord): SignoutType {
  if (type === 0) return 'simple';
  if (type === 1) return 'shift';
  return type === 2 ? 'schedule' : '';
}

function refusal(type: SignoutType, role: string): string {
  switch (type) {
    case 'simple':
      return '';
    case 'mixed':
      return `You have selected multiple services or teams and the role ${role} is configured for multiple conflicting sign-out methods. To update on-call providers, select a single service/team in the nav panel.`;
    case 'shift':
      return `The role ${role} is configured as a shift based sign-out and will automatically sign-out when the shift changes. It cannot be updated directly from this application.`;
    case 'schedule':
      return `The role ${role} is configured to copy provider assignments from an external schedule. It cannot be updated directly from this application.`;
    case '':
      return `The role ${role} is not properly configured for sign-out actions.  Please contact IT for assistance.`;
  }
}
