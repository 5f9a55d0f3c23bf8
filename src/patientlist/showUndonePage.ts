import type { DAXELMobile } from '../app/DAXELMobile';
import { dialogPage, type Markup, markup } from '../ui';

interface Undone {
  title: string;
  /** "Failed to remove patients." */
  failure: string;
  /** What to do about those named. */
  advice: string;
  names: readonly string[];
  more?: Markup;
}

/** Says what was not done and for whom, on a page that stays until it is read, whatever fails next. */
export function showUndonePage(app: DAXELMobile, { title, failure, advice, names, more }: Undone): void {
  const page = dialogPage(
    { title },
    markup`
      <h2>${failure}</h2>
      ${names.length > 0 && markup`<p>${advice}</p><ul>${names.map(name => markup`<li><b>${name}</b></li>`)}</ul>`}
      ${more}
      <p>Please verify your internet connection is active and try again.</p>
      ${app.supportLines}
      <div class="ui-buttons"><button type="button" class="ui-button ui-primary">OK</button></div>`,
  );
  const close = app.showDialog(page);
  page.querySelector('.ui-buttons > button')?.addEventListener('click', close);
}
