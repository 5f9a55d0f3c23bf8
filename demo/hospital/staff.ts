import type { AvailabilityStatus } from '../../src/app/session/sessionResources';

/** Somebody of the provider directory. */
export interface Clinician {
  userId: number;
  /** "Last, First" */
  fullName: string;
  position: string;
  physician: boolean;
  inHouse: boolean;
  /** Uses the app's messages. */
  messaging: boolean;
  /** Absent: the application server does not know the person. */
  availability?: AvailabilityStatus;
  /** Among those to whom patients were signed out lately. */
  recent?: boolean;
}

const namesakes =
  'Ada Bram Celia Dario Edda Felix Greta Hugo Inés Jonas Kira Leon Mara Nils Olga Pavel Quinn Runa Sven Tilda Urs Vera Wim Xenia Yara';

const statuses: AvailabilityStatus[] = ['AVAILABLE', 'DO_NOT_DISTURB', 'BUSY', 'AWAY', 'OFFLINE'];

/** 2001 to 2008 care for the patients; twenty-five more share a last name. */
export function clinicians(): Clinician[] {
  const staff: [name: string, position: string, recent?: boolean][] = [
    ['Ashgrove, Lena', 'Physician', true],
    ["D'Orvelle, Marc", 'Physician', true],
    ['Kestrelby, Jun', 'Resident', true],
    ['Marisanto, Paula', 'Resident', true],
    ['Okafemi, Tunde', 'Physician'],
    ['Ravensholt-Vey, Ida', 'Nurse Practitioner', true],
    ['Takemura, Ren', 'Physician'],
    ['Yildazar, Selin', 'Nurse', true],
    ...namesakes.split(' ').map((name): [string, string] => [`Fenwright, ${name}`, 'Physician']),
  ];
  const others = staff.map(([fullName, position, recent], index): Clinician => {
    const messaging = index % 4 !== 3;
    return {
      userId: 2001 + index,
      fullName,
      position,
      physician: position === 'Physician' || position === 'Resident',
      inHouse: index % 7 !== 6,
      messaging,
      availability: messaging ? statuses[index % statuses.length] : undefined,
      recent,
    };
  });
  /** Who signs in here: two phones can write to each other. */
  const user = (userId: number, fullName: string, position: string): Clinician => ({
    userId,
    fullName,
    position,
    physician: position === 'Physician',
    inHouse: true,
    messaging: true,
    availability: 'AVAILABLE',
  });
  return [user(1001, 'Demo, Robin', 'Physician'), user(1002, 'Nurse, Sample', 'Nurse'), ...others];
}
