import type { FirstClasses } from '../app';
import type { EarlierClasses } from '../earlierinbox/screens';
import type { LaterClasses } from '../screens';

/**
 * The classes of the replaceable scripts, looked up by name at the moment they are needed, so that
 * a site's own screens take the place of the packaged ones.
 */
type ScreenClasses = FirstClasses & LaterClasses & EarlierClasses;

const classes: Partial<ScreenClasses> = {};

export function registerScreens(screens: Partial<ScreenClasses>): void {
  Object.assign(classes, screens);
}

export function isRegistered(name: keyof ScreenClasses): boolean {
  return name in classes;
}

export function screenClass<N extends keyof ScreenClasses>(name: N): ScreenClasses[N] {
  const found = classes[name];
  if (!found) throw new Error(`No class ${String(name)} has been registered`);
  return found as ScreenClasses[N];
}
