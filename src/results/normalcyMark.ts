import { type Markup, markup } from '../ui';
import type { Normalcy } from './clinicalEvents';
import './normalcyMark.css';

const marks: Partial<Record<string, { icon: string; word: string }>> = {
  critical: { icon: 'critical', word: 'critical' },
  abnormal: { icon: 'abnormal', word: 'abnormal' },
  low: { icon: 'low', word: 'abnormal low' },
};

/** A value in the look of its normalcy. Nobody has to tell the colours apart: each has a sign and a word too. */
export function withNormalcy(value: Markup | string, normalcy: Normalcy | 'note'): Markup {
  const mark = marks[normalcy];
  const shown =
    mark &&
    markup`<span class="k7r-dm-normalcy-value">${value}</span><ui-icon name="${mark.icon}" aria-label="${mark.word}"></ui-icon>`;
  return markup`<span class="k7r-dm-normalcy k7r-dm-normalcy-${normalcy || 'none'}">${shown ?? value}</span>`;
}
