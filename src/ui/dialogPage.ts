import './dialogPage.css';
import close from '@fortawesome/fontawesome-free/svgs/solid/xmark.svg?raw';
import { addIcons } from './Icon';
import { Markup, markup } from './Markup';

addIcons({ close });

interface DialogPageOptions {
  title: string;
  /** With a close control in the header, marked `[data-close]`; whoever opens the dialog gives it its work. */
  closable?: boolean;
  className?: string;
}

/** A page with the look of a dialog. */
export function dialogPage(options: DialogPageOptions, content: Markup | Node | string): HTMLElement {
  const { title, closable = true, className = '' } = options;
  const page = markup`
    <div class="ui-page ui-dialog ${className}" role="dialog" aria-label="${title}">
      <header class="ui-header">
        ${
          closable &&
          markup`<button type="button" class="ui-icon-button" data-close aria-label="Close"><ui-icon name="close"></ui-icon></button>`
        }
        <h1>${title}</h1>
      </header>
      <main class="ui-content"></main>
    </div>`.toElement();
  page.querySelector('main')?.append(content instanceof Markup ? content.toFragment() : content);
  return page;
}
