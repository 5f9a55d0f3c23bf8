import dayjs from 'dayjs';
import customParseFormat from 'dayjs/plugin/customParseFormat';

dayjs.extend(customParseFormat);

/** A date as a site's page wants it, such as "MM/DD/YYYY". Nothing for a text that is no such date, or would be another one. */
export function dateInForm(format: string, text: string): string | undefined {
  // "1/5/2023" is a date of the form "MM/DD/YYYY", too; "13/5/2023" is none.
  const lenient = format.replace(/([MDHhms])\1+/g, it => (it.length === 2 ? it.charAt(0) : it));
  const date = dayjs(text, lenient);
  if (!date.isValid()) return undefined;
  const written = date.format(format);
  // The form may leave out the seconds, or the time.
  const parts = [
    text,
    text.replace(/(:\d\d):\d\d$/, '$1'),
    text.replace(/ \d\d?:\d\d(:\d\d)?( [ap]m)?$/i, ''),
  ];
  return parts.some(part => figuresOf(part) === figuresOf(written)) ? written : undefined;
}

/** "05" is 5. Colons tell times from dates, and a "PM" must not get lost. */
function figuresOf(text: string): string | undefined {
  return text
    .match(/\d+|:|[ap]m\b/gi)
    ?.map(Number)
    .join();
}
