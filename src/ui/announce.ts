import { topLayer } from './Layer';
import { markup } from './Markup';
import { pages } from './Pages';

const region = markup`<p class="ui-unseen" role="status"></p>`.toElement();
let timer: ReturnType<typeof setTimeout> | undefined;

/** Has a screen reader say what the eye sees at a glance, such as how many rows a search has left. */
export function announce(text: string): void {
  clearTimeout(timer);
  region.textContent = '';
  topLayer().append(region);
  // A reader speaks only what comes into a region that it knows by then.
  timer = setTimeout(() => {
    // A layer has opened or closed meanwhile.
    if (region.parentElement !== topLayer()) return announce(text);
    region.textContent = text;
    timer = setTimeout(() => region.remove(), 5_000);
  }, 300);
}

// It may be a message about a patient: on a page that anybody may read nobody hears it.
pages.onChange(page => {
  if (!page.matches('[data-outside]')) return;
  clearTimeout(timer);
  region.remove();
});
