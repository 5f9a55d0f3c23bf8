import { parseJson } from './reading';

/** Members whose readers decode character references; an area adds its own. */
const decodedMembers = new Set(
  'descr notes value text msg_text comment comments res_val res_title rejected_reason_text reject_comments'.split(
    ' ',
  ),
);

/**
 * The JSON text that the health record can read. It loses integers above 2^32 unless they come as reals, so every
 * integer member is written as 5.00; and it fails on "^", which goes as a reference where readers decode it, in a power
 * of ten as laboratories write it without ("10E9"), else not at all.
 */
export function writePayload(value: unknown, name = ''): string {
  if (Array.isArray(value)) {
    return `[${value.map(item => (isMissing(item) ? 'null' : typeof item === 'number' ? JSON.stringify(item) : writePayload(item, name))).join()}]`;
  }
  if (typeof value === 'string') return writeText(value, name);
  if (typeof value === 'number' && Number.isInteger(value)) return `${BigInt(value)}.00`;
  if (typeof value !== 'object' || value === null || 'toJSON' in value)
    return JSON.stringify(value) ?? 'null';

  const members = Object.entries(value).filter(([, part]) => !isMissing(part));
  return `{${members.map(([key, part]) => `${JSON.stringify(key)}:${writePayload(part, key)}`).join()}}`;
}

function isMissing(value: unknown): boolean {
  return value === undefined || typeof value === 'function' || typeof value === 'symbol';
}

function writeText(text: string, name: string): string {
  // A saved team filter travels as JSON inside a member.
  const record = text.startsWith('{') && parseJson(text);
  if (record) return JSON.stringify(writePayload(record));
  if (decodedMembers.has(name)) return JSON.stringify(text.replaceAll('^', '&#94;'));
  return JSON.stringify(text.replace(/(?<![\d.,])10\^(?=-?\d)/g, '10E').replaceAll('^', ''));
}
