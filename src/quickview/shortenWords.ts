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

/** Known words get their short form, others that are longer than the limit end there with a full stop: numbers never. */
export function shortenWords(text: string, limit: number): string {
  return text
    .split(' ')
    .map(word => {
      const short = shortForms.get(word.toUpperCase());
      if (short || word.length <= limit || /\d/.test(word)) return short ?? word;
      return `${word.charAt(0).toUpperCase()}${word.slice(1, limit - 1)}.`;
    })
    .join(' ');
}
