const written = String.raw`[+-]?(?:\d[\d.,]*|[.,]\d+)(?:e[+-]?\d+)?`;
const only = new RegExp(`^${written}$`, 'i');
const atStart = new RegExp(`^${written}`, 'i');

/** A text that is a number: 1250 for "1,250", but 5.5 for "5,5", as half the world writes it, and 0.125 for "0,125". */
export function readNumber(text: string): number | undefined {
  const number = text.trim();
  return only.test(number) ? parse(number) : undefined;
}

/** The number that a text begins with, such as 1200 of "1,200 mL". */
export function leadingNumber(text: string): number | undefined {
  const [number] = atStart.exec(text.trimStart()) ?? [];
  return number ? parse(number.replace(/[.,]$/, '')) : undefined;
}

function parse(number: string): number | undefined {
  const plain = /^[+-]?[1-9]\d{0,2}(,\d{3})+(?![\d,])/.test(number)
    ? number.replaceAll(',', '')
    : /^[+-]?[1-9]\d{0,2}(\.\d{3})+,/.test(number)
      ? number.replaceAll('.', '').replace(',', '.')
      : number.replace(',', '.');
  const value = Number(plain);
  return Number.isFinite(value) ? value : undefined;
}
