import type { DAXELMobile } from '../app/DAXELMobile';
import { textOf } from '../app/requests/reading';
import type { SiteConfig } from '../app/session/sessionResources';

/** Where a site keeps the reports of its quick views; nothing where it has not said so. */
export function reportFolder(config: SiteConfig): string | undefined {
  const own = textOf(config.const_quick_view_url);
  const images = textOf(config.const_images_folder_path);
  const app = textOf(config.const_default_app_folder);
  if (own.trim()) return own;
  if (images.trim() && app.trim()) return `${images}${app}client/public_web/quickviews/`;
  console.warn(
    'The constants const_images_folder_path const_default_app_folder or const_quick_view_url are not available',
  );
  return undefined;
}

/** A file that is not there, now or later. */
export class NoSuchFile extends Error {}

/** The text of a site's file, which has as long as any other answer. */
export async function fetchReportFile(app: DAXELMobile, name: unknown, signal: AbortSignal): Promise<string> {
  const folder = reportFolder(app.config);
  if (!folder || typeof name !== 'string' || !name) throw new NoSuchFile();
  const stop = new AbortController();
  const timer = setTimeout(() => stop.abort(new Error('timeout')), app.defaultTimeout);
  const stopNow = () => stop.abort();
  signal.addEventListener('abort', stopNow);
  try {
    const reply = await fetch(folder + name, {
      mode: 'cors',
      cache: 'no-store',
      credentials: 'omit',
      signal: stop.signal,
    });
    if (reply.ok) return await reply.text();
    const failure = `${reply.status} ${reply.statusText}`.trim();
    throw reply.status < 500 ? new NoSuchFile(failure) : new Error(failure);
  } finally {
    clearTimeout(timer);
    signal.removeEventListener('abort', stopNow);
  }
}
