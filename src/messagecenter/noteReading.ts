import { contentOf } from '../app/text/foreignPage';
import type { AnyComponent } from '../framework';
import { type Markup, markup } from '../ui';
import { hasPictures, hasWords } from './noteText';

/** What a picture has, in milliseconds, before the words of its note count as read without it. */
const patience = 10_000;

/** Why a note can't be read here: then nobody may sign or endorse it. Null: it never came. */
export function whyUnreadable(note: string | null): string {
  if (note === null) return 'This note could not be loaded.';
  // Such as a scanned page in a form that this app doesn't show.
  const isHidden = note.trim() !== '' && !hasWords(note) && !hasPictures(note);
  return isHidden ? 'This note cannot be shown here. Please open it on a computer.' : '';
}

/** What its reader has to know of it. */
export function remarkOn(note: string | null, lacksPictures: boolean): Markup | undefined {
  const fault =
    whyUnreadable(note) || (lacksPictures ? 'Not all pictures of this note could be loaded.' : '');
  const text = fault || (note?.trim() ? '' : 'This note is empty.');
  if (!text) return undefined;
  return markup`<p class="ui-note ${fault && 'ui-bad'}"><ui-icon name="information"></ui-icon>${text}</p>`;
}

/** Resolves when the note on a page has come, with its pictures. Words don't wait for a picture that never comes. */
export async function whenNoteIsThere(
  page: AnyComponent,
  note: string | null,
): Promise<{ isReadable: boolean; lacksPictures: boolean }> {
  const content = contentOf(page.jqDom.querySelector('foreign-page'));
  const pictures = [...(content?.querySelectorAll('img') ?? [])];
  for (const picture of pictures) picture.loading = 'eager';
  const settled = Promise.allSettled(pictures.map(picture => picture.decode()));
  const hasText = hasWords(note ?? '');
  const longEnough = new Promise<void>(resolve => void page.timeout(resolve, patience));
  await (hasText ? Promise.race([settled, longEnough]) : settled);
  const lacksPictures = pictures.some(({ naturalWidth }) => naturalWidth === 0);
  return { isReadable: !whyUnreadable(note) && (hasText || !lacksPictures), lacksPictures };
}
