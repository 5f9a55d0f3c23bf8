// What a hospital knows when it opens; the same at each start, dates relative to today.
// An area adds its own records: a function in its file, a line here, and handlers read them from `hospital.data`.
import { seedSession } from './session';
import type { Site } from './sites';

export function seed(site: Site) {
  return { ...seedSession(site) };
}

export type HospitalData = ReturnType<typeof seed>;
