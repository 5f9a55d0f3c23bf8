import { keepAngles } from '../app/text/keepAngles';

/** What a value may say with a style. By others it could hide, cover or send elsewhere what stands beside it. */
const meaningful = [
  'background-color',
  'color',
  'font-style',
  'font-weight',
  'text-decoration-line',
  'vertical-align',
  // Older web views have only the whole, which may also keep lines from wrapping.
  CSS.supports('white-space-collapse: preserve') ? 'white-space-collapse' : 'white-space',
];
/** What shows the colour around it, or the one of plain text. */
const noColour = /^(inherit|initial|unset|currentcolor|transparent|\w+text|rgba\(.*, 0\))?$/;

/** Made for the first value that has a colour. */
let pen: CanvasRenderingContext2D | null = null;

/** Its red, green and blue, as it shows on black. */
function partsOf(colour: string): number[] {
  pen ??= document.createElement('canvas').getContext('2d', { willReadFrequently: true });
  if (!pen) return [];
  pen.fillStyle = 'black';
  pen.fillRect(0, 0, 1, 1);
  pen.fillStyle = colour; // stays black where that is none
  pen.fillRect(0, 0, 1, 1);
  return [...pen.getImageData(0, 0, 1, 1).data.slice(0, 3)];
}

function isDark(colour: string): boolean {
  const [red = 255, green = 255, blue = 255] = partsOf(colour);
  return 0.21 * red ** 2 + 0.72 * green ** 2 + 0.07 * blue ** 2 < 0.15 * 255 ** 2;
}

/** Of dark ones only a strong red or blue tells something: what is high or low. It gets so light that it can be read. */
function lightened(colour: string): string {
  const parts = partsOf(colour);
  if (Math.max(...parts) - Math.min(...parts) <= 128) return '';
  return `rgb(${parts.map(part => part + (255 - part) * 0.4).join()})`;
}

/** As old markup writes it, also without its "#". */
function takeColour(element: Element, name: string): string {
  const colour = element.getAttribute(name) ?? '';
  element.removeAttribute(name);
  return colour.replace(/^(?=[\da-f]{6}$)/i, '#');
}

/**
 * Formatted text for a place in a report. It stays there, and can be read: a report is light on dark, and much is written
 * in black, for white paper.
 */
export function forReport(html: string): string {
  if (!/style|color\s*=/i.test(html)) return html;
  const template = document.createElement('template');
  template.innerHTML = keepAngles(html);
  for (const sheet of template.content.querySelectorAll('style')) sheet.remove();
  for (const element of template.content.querySelectorAll<HTMLElement>('[style], [color], [bgcolor]')) {
    const { style } = element;
    const [text, ground] = [takeColour(element, 'color'), takeColour(element, 'bgcolor')];
    style.color ||= text;
    style.backgroundColor ||= ground;
    const hasGround = !noColour.test(style.backgroundColor);
    if (!hasGround && isDark(style.color)) style.color = lightened(style.color);
    if (hasGround && noColour.test(style.color))
      style.color = isDark(style.backgroundColor) ? 'white' : 'black';
    const kept = meaningful.map(name => `${name}: ${style.getPropertyValue(name)}`);
    style.cssText = kept.join('; ');
  }
  return template.innerHTML;
}
