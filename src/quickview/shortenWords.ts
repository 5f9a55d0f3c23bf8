const shortForms = new Map(
  Object.entries({
    ESTIMATED: 'Est',
    BLOOD: 'Bld',
    VOIDED: 'Void',
    CHEST: 'Chst',
    FEEDING: 'Feed',
    FLUIDS: 'Flds',
    FLUID: 'Fld',
    MEDICATIONS: 'Meds',
    MEDICATION: 'Med',
    PERIOPERATIVE: 'Periop',
    CATHETER: 'Cath',
    TOTAL: 'Ttl.',
    OSTOMY: 'Ost.',
    HEMOVAC: 'Hemo.',
    PERCUTANEOUS: 'Perc.',
    URINARY: 'Urin',
  }),
);

/** "5 mcg/kg/min" is no "5 mcg", and "20 Mil." may be milligrams, milliequivalents or millions. */
const unit = /\/|^(?:milli|micro|nano)/i;

/** What parts two words. The next line may hold another drug, whose dose must not come to stand beside this one. */
const gap = /((?: |<\/?[a-z][^<>]*>)+)/i;

/**
 * Known words get their short form, others that are longer than the limit end there with a full stop: numbers never, nor the
 * unit behind one where it would be another.
 */
export function shortenWords(text: string, limit: number): string {
  return text
    .split(gap)
    .map((word, index, parts) => {
      if (index % 2 === 1) return word; // a gap
      const short = shortForms.get(word.toUpperCase());
      const isUnit = unit.test(word) && /\d/.test(parts[index - 2] ?? '');
      // "&nbsp;" is one character.
      if (short || word.length <= limit || /\d|&\w+;/.test(word) || isUnit) return short ?? word;
      return `${word.charAt(0).toUpperCase()}${word.slice(1, limit - 1)}.`;
    })
    .join('');
}
