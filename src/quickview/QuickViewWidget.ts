import type { DAXELMobile } from '../app/DAXELMobile';
import type { DateOptions } from '../app/DaxelMobileUtilities';
import { ComponentBase, type ComponentDefaults } from '../framework';
import { markup } from '../ui';
import { type ClinicalElement, elementsNamed } from './elements';
import type { QuickViewReply } from './resources';

/** What stands in the place of a report's placeholder gets all of its attributes, by name and as text. */
export interface QuickViewWidgetData {
  person_id: number;
  encntr_id: number;
  /** The whole reply. */
  data_element: QuickViewReply;
  field: string;
  [attribute: string]: unknown;
}

interface NarrowedData {
  field: string;
  /** What the widget shows, by name. */
  data_element: ReadonlyMap<string, ClinicalElement>;
  [attribute: string]: unknown;
}

/** A part of the quick view that shows some elements of the reply as they are now. When that fails its place stays empty. */
export abstract class QuickViewWidget extends ComponentBase<NarrowedData> {
  constructor(
    className: string,
    defaults: ComponentDefaults<QuickViewWidget>,
    parent: DAXELMobile,
    { data_element, ...data }: QuickViewWidgetData,
    elementNames: readonly string[],
  ) {
    super(className, defaults, parent, { ...data, data_element: elementsNamed(data_element, elementNames) });
  }

  protected abstract _draw(now: Date): HTMLElement;

  protected override _render(): HTMLElement {
    try {
      return this._draw(new Date());
    } catch (error) {
      this.parent.reportFailure(error, { component: this.className, method: '_render' });
      this.parent.showNotification(
        markup`<p><b><big>Unable to Update Reporting Details.</big></b></p>
          <p>We've encountered an unexpected error and cannot continue.</p>
          <p>If this error persists, please contact support.</p>`,
        { type: 'error' },
      );
      return document.createElement('div');
    }
  }

  /** A text with its dates in the order of the site. */
  protected readonly _localDates = (text: string, options?: DateOptions): string =>
    this.parent.daxelMobileUtilities._parseAndFormatDateContent(text, options);
}
