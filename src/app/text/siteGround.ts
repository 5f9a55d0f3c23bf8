import type { Markup } from '../../ui';
import './siteGround.css';

/** Sites write about alerts for a dark screen: what has colours of its own could not be read by day. */
export function siteGround(site: Markup | '' | undefined): string | false {
  const hasColours = /<[^>]+\b(?:color|background|bgcolor)\s*[:=]/i.test(String(site ?? ''));
  return hasColours && 'k7r-dm-site-ground ui-dark';
}
