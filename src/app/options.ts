/**
 * Reads one option from the element-options text of a handoff component: "read_only,rows=5,title=Meds".
 * The kind of the default chooses the reading; a flag is true only when the text sets it.
 */
export function _getOption(optionString: string | null | undefined, optionName: string): string | null;
export function _getOption(
  optionString: string | null | undefined,
  optionName: string,
  defaultValue: boolean,
): boolean;
export function _getOption(
  optionString: string | null | undefined,
  optionName: string,
  defaultValue: number,
): number;
export function _getOption(
  optionString: string | null | undefined,
  optionName: string,
  defaultValue: string,
): string;
export function _getOption(
  optionString: string | null | undefined,
  optionName: string,
  defaultValue: boolean | number | string | null = null,
): boolean | number | string | null {
  const options = optionString ?? '';
  if (typeof defaultValue === 'boolean')
    return new RegExp(`\\b${optionName}(=(true|1)\\b|[ ,;]|$)`, 'i').test(options);

  const option = options.split(',').find(piece => piece.startsWith(optionName));
  const value = option?.split('=')[1];
  if (value === undefined) return defaultValue;
  if (typeof defaultValue === 'number') return value.trim() === '' ? defaultValue : Number(value);
  return value;
}
