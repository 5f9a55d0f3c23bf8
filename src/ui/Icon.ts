import { ownMarkup } from './Markup';

const icons = new Map<string, DocumentFragment>();

/** Names for `<ui-icon name="…">`. An area registers the pictures that its own templates use. */
export function addIcons(pictures: Record<string, string>): void {
  for (const [name, svg] of Object.entries(pictures))
    icons.set(name, ownMarkup(svg.replace(/<!--.*?-->/s, '')).toFragment());
}

/** A picture in the colour and size of the text around it; hidden from screen readers unless it has a label. */
class Icon extends HTMLElement {
  static readonly observedAttributes = ['name'];

  attributeChangedCallback(): void {
    const picture = icons.get(this.getAttribute('name') ?? '');
    this.replaceChildren(picture?.cloneNode(true) ?? '');
    if (this.hasAttribute('aria-label')) this.setAttribute('role', 'img');
    else this.setAttribute('aria-hidden', 'true');
  }
}

if (!customElements.get('ui-icon')) customElements.define('ui-icon', Icon);
