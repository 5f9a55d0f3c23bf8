import { shortenWords } from './shortenWords';

const fluidWords = ['Output', 'Intake', 'Source', 'Amount', 'Volume'].map(
  word => new RegExp(`\\b${word}\\b`, 'gi'),
);

/** The words before or after a device. A number goes as a whole: ".5" is not "7.5". */
const words = `\\d[.,](?=\\d)|[\\w ()/\\\\'"-]`;
const before = `((?:${words})+ )?`;
const after = `( (?:\\d%|${words})*)?`;
/** What may part "high flow" from its cannula: "oxygen 40 L/min via". */
const flow = '(?: heated| humidified| oxygen| O2| at| by| via| \\d\\S*| L(?:PM|/min)?)*';

const devices = (
  [
    ['Room air', 'RA'],
    [`\\b(?:(?:Hi(?:gh)?[ -]?Flow|HF)${flow} )+Nasal Cannula`, 'HF-NC'],
    ['\\b(?:(?:Low[ -]Flow|LF) )+Nasal Cannula', 'LF-NC'],
    [`${before}Nasal Cannula`, 'NC'],
    [`${before}Ventilator(?: mask)*`, 'Vent'],
    [`${before}Non-?rebreather(?: mask)*`, 'NRB'],
    [`${before}Partial rebreather(?: mask)*`, 'PRB'],
    [`${before}CPAP${after}`, 'CPAP'],
    [`${before}BiPAP${after}`, 'BiPAP'],
    [`${before}\\bTrach(?:eostomy)?\\b(?: collar)*`, 'TC'],
  ] as const
).map(([phrase, short]) => ({ phrase: new RegExp(phrase, 'i'), short }));

/** How a device is set and worn. */
const settings =
  /^(?:[\d .,()/%-]|(?:L|LPM|lit(?:er|re)s?|per|min(?:ute)?|cm|H2O|cmH2O|PEEP|FiO2|O2|oxygen|flow|at|by|on|via|with|full|face|nasal|mask|heated|humidified|mechanical)(?![a-z]))*$/i;

/** Its settings go. Other words stay: "extubated from ventilator", "CPAP refused". */
function shortenDevice(text: string, { phrase, short }: (typeof devices)[number]): string {
  const match = phrase.exec(text);
  if (!match) return text;
  const [found, ...around] = match;
  const [start = '', end = ''] = around.map(others => (settings.test(others ?? '') ? '' : others));
  return text.slice(0, match.index) + start + short + end + text.slice(match.index + found.length);
}

/** How long a word may be: the less, the more of them there are. */
function wordLimit(text: string): number {
  const count = text.split(' ').length;
  if (count === 1 || text.length <= (count > 3 ? 10 : 12)) return 12;
  return [6, 5][count - 2] ?? 4;
}

/**
 * A text for a narrow place. Its kind may name what it speaks of: "IO" or "TLD" fluids and lines, "O2DELIVERY" how a
 * patient gets oxygen.
 */
export function abbreviatePhrase(text: string, textType: string): string {
  let short = text;
  if (/IO|TLD/.test(textType)) {
    const rest = fluidWords.reduce((result, word) => result.replace(word, ''), short);
    short = rest.replace(/ {2}/g, ' ') || short;
  }
  if (textType.includes('O2DELIVERY')) short = devices.reduce(shortenDevice, short) || short;
  return shortenWords(short, wordLimit(short));
}
