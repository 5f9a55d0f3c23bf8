import { isHeader } from '../chart/layout';
import type { ComponentDefinition } from '../chart/resources';
import { markup, onTap } from '../ui';

/** What a marked element of a report says of where it leads. Patterns are found anywhere, in any case. */
interface SectionLink {
  /** Of a section's options, or its name. */
  meaning?: string | null;
  name?: string | null;
  /** The title of one component. */
  component?: string | null;
}

function finds(pattern: string | null | undefined, text: string): boolean {
  if (typeof pattern !== 'string') return false;
  try {
    return new RegExp(pattern, 'i').test(text);
  } catch {
    return false;
  }
}

/** What the chart's page is to show, a section or one component; nothing where the layout has no such part. */
export function destinationOf(
  { meaning, name, component }: SectionLink,
  layout: readonly ComponentDefinition[],
): string | undefined {
  const title = component?.toLowerCase();
  const isComponent = layout.some(entry => !isHeader(entry) && entry.header_title.toLowerCase() === title);
  const section = layout
    .filter(isHeader)
    .find(
      ({ daxel_options: { element_options = '', element_label = '' } }) =>
        isComponent || finds(meaning, element_options) || finds(name, element_label),
    );
  if (!section) return undefined;
  return component ? `component:${component}` : section.header_title || section.daxel_options.element_label;
}

const looks = new Map([
  ['icon', 'linkable-section-with-icon'],
  ['link', 'linkable-hyperlink'],
]);

/** Lets the marked elements of a report lead to the chart's other parts. */
export function linkSections(
  report: HTMLElement,
  layout: readonly ComponentDefinition[],
  onChosen: (destination: string) => void,
): void {
  const marked = report.querySelectorAll<HTMLElement>(
    '[data-mobile-tab-meaning], [data-mobile-tab-name], [data-mobile-component-name]',
  );
  for (const element of marked) {
    const attribute = (name: string) => element.getAttribute(`data-mobile-${name}`);
    const destination = destinationOf(
      {
        meaning: attribute('tab-meaning'),
        name: attribute('tab-name'),
        component: attribute('component-name'),
      },
      layout,
    );
    if (!destination) continue;
    const id = attribute('tab-target-id');
    const target = (id && report.querySelector(`#${CSS.escape(id)}`)) || element;
    const style = attribute('tab-style')?.toLowerCase() ?? '';
    const control = controlOf(element);
    target.classList.add(looks.get(style) ?? 'linkable-section');
    if (style === 'icon') target.append(markup`<ui-icon name="open"></ui-icon>`.toFragment());
    for (const place of new Set([element, control]))
      onTap(place, tap => {
        tap.preventDefault();
        tap.stopPropagation();
        onChosen(destination);
      });
  }
}

/** What a keyboard or a screen reader finds as a link. A heading stays one, and has it inside. */
function controlOf(element: HTMLElement): HTMLElement {
  const control = element.matches('h1, h2, h3, h4, h5, h6, li') ? document.createElement('span') : element;
  if (control !== element) {
    control.className = 'linkable-text';
    control.append(...element.childNodes);
    element.append(control);
  }
  control.setAttribute('role', 'link');
  control.tabIndex = 0;
  return control;
}
