import { isOn, parseJson, recordOf, textOf } from '../app/requests/reading';
import type { ComponentDefinition } from '../chart/resources';

/** The JSON of a site's layout; none when it can't be read. */
export function parseOptions({ comp_options, header_title }: ComponentDefinition): Record<string, unknown> {
  if (!comp_options) return {};
  const options = parseJson(comp_options);
  if (typeof options !== 'object') console.error(`The options of "${header_title}" can't be read`);
  return recordOf(options);
}

/**
 * What a site has set of a component's options, in the kind of each default. A number may come as text, and is kept so.
 * `daxel_options` wins over `comp_options`; an older report sends its names in lower case.
 */
export function readOptions<O extends Record<string, string | number | boolean>>(
  defaults: O,
  definition: ComponentDefinition,
): O {
  const own = recordOf(definition.daxel_options);
  const common = parseOptions(definition);
  return Object.fromEntries(
    Object.entries(defaults).map(([name, usual]) => {
      const value = own[name] ?? own[name.toLowerCase()] ?? common[name] ?? usual;
      if (typeof usual === 'boolean') return [name, isOn(value)];
      return [name, typeof usual === 'number' && typeof value === 'number' ? value : textOf(value)];
    }),
  ) as O;
}
