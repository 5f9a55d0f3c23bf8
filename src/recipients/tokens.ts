import { type Markup, markup, onTap } from '../ui';
import type { EntityToken } from './EntityToken';

/** Those who are chosen, each with a button that takes it out. */
export function tokenList(tokens: readonly EntityToken[]): Markup {
  return markup`
    <ul class="ui-chips">${tokens.map(
      ({ display_name }, index) => markup`
        <li class="k7r-jq-dm-inbox-entity-token">
          <span>${display_name}</span>
          <button type="button" class="ui-icon-button k7r-jq-dm-token-remove-btn" data-token="${index}" aria-label="Remove ${display_name}">
            <ui-icon name="delete"></ui-icon>
          </button>
        </li>`,
    )}</ul>`;
}

/** `remove` gets the place of the one whose button was tapped. */
export function onTokenRemoved(element: HTMLElement, remove: (index: number) => void): void {
  onTap(element, (_, { dataset }) => remove(Number(dataset.token)), { on: '[data-token]' });
}
