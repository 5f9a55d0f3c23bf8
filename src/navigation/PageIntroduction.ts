import type { DAXELMobile } from '../app/DAXELMobile';
import { part } from '../app/pages/part';
import { ComponentBase, type ComponentDefaults } from '../framework';
import { announce, onSwipe } from '../ui';
import { declineIntroduction, type IntroductionKey } from './introduction';
import '../app/dialogs/explanation.css';
import './PageIntroduction.css';
import template from './PageIntroduction.html?raw';

interface IntroductionScreen {
  title: string;
  /** What the rows of the page do. */
  swipes?: { right: string; left: string };
  /** What its buttons do, each as it looks: a picture or a `face`, and a caption. */
  rows?: { icon?: string; face?: string; caption?: string; text: string }[];
}

export interface IntroductionContent {
  label: string;
  key: IntroductionKey;
  /** The wish to read it no more counts on the screen where it is ticked alone. */
  asksOnEachScreen?: boolean;
  screens: IntroductionScreen[];
}

interface IntroductionData {
  /** The page's own key: false once the user has read enough. */
  show_overlay: boolean;
  overlay_screen: number;
}

const defaults: ComponentDefaults<PageIntroduction> = {
  templates: { k7r_tpl_dm_introduction: template },
  uiBindings: {
    overlay_screen: [
      '.k7r-dm-introduction-screen',
      '.k7r-dm-introduction-dots',
      '.k7r-dm-introduction-buttons',
    ],
  },
  data: { overlay_screen: 0 },
};

/** Lies over a main page, and explains it to those who are new to it. */
export class PageIntroduction extends ComponentBase<IntroductionData> {
  constructor(
    className: string,
    private readonly _content: IntroductionContent,
    parent: DAXELMobile,
    data: Pick<IntroductionData, 'show_overlay'>,
  ) {
    super(className, defaults, parent, data);
    this.init();
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const { overlay_screen: current } = this._data;
    const { label, screens } = this._content;
    const element = this.renderTemplate('k7r_tpl_dm_introduction', {
      label,
      ...screens[current],
      is_first: current === 0,
      is_last: current === screens.length - 1,
      dots: screens.map((_, index) => ({ index, number: index + 1, current: index === current })),
    });
    if (parts) return element;

    element.addEventListener('click', ({ target }) => {
      const button = target instanceof Element && target.closest<HTMLElement>('button');
      if (!button) return;
      const { screen, step, ok } = button.dataset;
      if (ok !== undefined) this.close();
      else this._show(screen === undefined ? this._data.overlay_screen + Number(step) : Number(screen));
    });
    onSwipe(element, direction => this._show(this._data.overlay_screen + (direction === 'left' ? 1 : -1)));
    return element;
  }

  /** What lies beneath is out of reach for keys and screen readers, too. */
  protected override _afterInDocument(): void {
    for (const element of this._parts) element.inert = !element.contains(this.jqDom);
  }

  close(): void {
    if (!this._data.show_overlay) return;
    if (this.jqDom.querySelector('input')?.checked) declineIntroduction(this._content.key);
    for (const element of this._parts) element.inert = false;
    const heading = this.jqDom.closest('.ui-page')?.querySelector('h1');
    heading?.setAttribute('tabindex', '-1');
    heading?.focus({ preventScroll: true });
    this.data.show_overlay = false;
  }

  /** Of its page. */
  private get _parts(): Iterable<HTMLElement> {
    return this.jqDom.closest('.ui-page')?.querySelectorAll<HTMLElement>(':scope > *') ?? [];
  }

  private _show(screen: number): void {
    if (!this._content.screens[screen]) return;
    this.data.overlay_screen = screen;
    this.flush();
    if (this._content.asksOnEachScreen) part(this.jqDom, 'input', HTMLInputElement).checked = false;
    this.jqDom.scrollTop = 0;
    // On the first and last screen the button that led there is disabled.
    if (document.activeElement === document.body) part(this.jqDom, '[data-ok]', HTMLElement).focus();
    announce(part(this.jqDom, '.k7r-dm-introduction-screen', HTMLElement).textContent);
  }
}
