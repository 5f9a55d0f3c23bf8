import { expect, test, vi } from 'vitest';
import { observable } from '../framework';
import type { EntityToken } from '../recipients/EntityToken';
import { signedInApp } from '../testing/signedInApp';
import { DMProviderSearch } from './DMProviderSearch';

test('embedded for several recipients, it ticks who is chosen and offers only users of messages', async () => {
  const { app } = await signedInApp();
  const notify = vi.spyOn(app, 'showNotification');
  const selections = observable<EntityToken[]>([]);
  const search = new DMProviderSearch(
    app,
    ({ person_id, full_name }) =>
      selections.push({
        parent_entity_name: 'PROVIDER',
        parent_entity_id: person_id,
        display_name: full_name,
      }),
    ({ person_id }) =>
      selections.splice(
        selections.findIndex(it => it.parent_entity_id === person_id),
        1,
      ),
    { selections },
    {
      select_multiple: true,
      disable_non_mobile: true,
      show_self: false,
      show_remove: false,
      render_full_page: false,
      show_instructions: false,
    },
  );
  document.body.append(search.render());
  const row = (name: string) => {
    const rows = [...search.jqDom.querySelectorAll<HTMLElement>('[role="checkbox"]')];
    return rows.find(element => element.textContent?.includes(name));
  };
  await expect.poll(() => row('Ashgrove')).toBeDefined();
  expect([row('Demo'), row('No Provider')]).toEqual([undefined, undefined]);
  expect(search.jqDom.querySelector('header')).toBeNull();

  row('Ashgrove')?.click();
  expect(selections.map(token => token.display_name)).toEqual(['Ashgrove, Lena']);
  await expect.poll(() => row('Ashgrove')?.ariaChecked).toBe('true');
  row('Ashgrove')?.click();
  await expect.poll(() => row('Ashgrove')?.ariaChecked).toBe('false');

  row('Marisanto')?.click();
  expect(notify.mock.lastCall?.[0]).toBe('Marisanto, Paula does not have mobile messaging enabled.');
  expect(selections).toHaveLength(0);
});

test('without the recent providers the search goes on', async () => {
  const { app, hospital } = await signedInApp();
  const notify = vi.spyOn(app, 'showNotification');
  await hospital.fail('/pt_list/sign_out/providers/get', { refused: 'No answer' });
  const search = new DMProviderSearch(app, () => {});
  document.body.append(search.render());
  expect(search.jqDom.textContent).toContain('Recent Providers:');
  await expect.poll(() => search.jqDom.textContent).not.toContain('Recent Providers:');
  expect(String(notify.mock.lastCall?.[0])).toContain('Failed to retrieve recent providers.');

  search._data.provider_name = 'Ashgrove';
  await search._searchProvider();
  expect(search.jqDom.textContent).toContain('Ashgrove, Lena');
});

test('while a search is on its way its button says so, as the results may begin out of sight', async () => {
  const { app, hospital } = await signedInApp();
  const answer = await hospital.fail('/provider/search', { silent: true });
  const search = new DMProviderSearch(app, () => {}, null, { provider_name: 'Kestrelby' });
  document.body.append(search.render());
  const isBusy = () => search.jqDom.querySelector('[type="submit"]')?.ariaBusy;
  const found = search._searchProvider();
  await expect.poll(isBusy).toBe('true');
  await answer();
  await found;
  expect(isBusy()).toBe('false');
});
