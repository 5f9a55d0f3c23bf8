import { ownMarkup } from './Markup';

const icons = new Map<string, DocumentFragment>();

/** Names for `<ui-icon name="…">`, shared by all areas. Those outside the toolkit stand in `src/app/icons.ts`. */
export function addIcons(pictures: Record<string, string>): void {
  for (const [name, svg] of Object.entries(pictures)) {
    const picture = ownMarkup(svg.replace(/<!--.*?-->/s, '')).toFragment();
    picture.firstElementChild?.setAttribute('aria-hidden', 'true'); // the ui-icon around it speaks
    if (icons.get(name)?.isEqualNode(picture) === false) console.warn(`Two pictures are named "${name}"`);
    icons.set(name, picture);
  }
}

/** A picture in the colour and size of the text around it; hidden from screen readers unless it has a label. */
class Icon extends HTMLElement {
  static readonly observedAttributes = ['name'];

  attributeChangedCallback(): void {
    const name = this.getAttribute('name');
    const picture = icons.get(name ?? '');
    if (name && !picture) console.warn(`No picture is named "${name}"`);
    this.replaceChildren(picture?.cloneNode(true) ?? '');
    if (this.hasAttribute('aria-label')) this.setAttribute('role', 'img');
    else this.setAttribute('aria-hidden', 'true');
  }
}

if (!customElements.get('ui-icon')) customElements.define('ui-icon', Icon);
