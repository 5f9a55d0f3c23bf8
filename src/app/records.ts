import type { Flag } from './sessionResources';

/** A feature of the site's profile. One that isn't listed is off. */
export interface AppFeature {
  feature_name: string;
  active: boolean | Flag;
}

export function isOn(flag: boolean | Flag | null | undefined): boolean {
  return Number(flag) === 1;
}
