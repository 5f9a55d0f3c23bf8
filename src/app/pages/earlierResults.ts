import { type Markup, markup } from '../../ui';

/** What a search before has found, folded away: under the name that is searched for now it would pass for its results. */
export function earlierResults(searched: string, results: Markup): Markup {
  return markup`
    <details class="ui-collapsible">
      <summary>Earlier search${searched && `: "${searched}"`}</summary>
      ${results}
    </details>`;
}
