/** A picture for somebody without a face: the initials on a colour of their own. */
export function portrait(fullName: string): Blob {
  const initials =
    fullName
      .match(/\b\p{Lu}/gu)
      ?.slice(0, 2)
      .join('') ?? '';
  const hue = [...fullName].reduce((sum, letter) => sum + letter.charCodeAt(0), 0) % 360;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 144 144" width="144" height="144"><rect width="144" height="144" fill="hsl(${hue} 45% 35%)"/><text x="72" y="92" text-anchor="middle" font-family="sans-serif" font-size="56" fill="#fff">${initials}</text></svg>`;
  return new Blob([svg], { type: 'image/svg+xml' });
}
