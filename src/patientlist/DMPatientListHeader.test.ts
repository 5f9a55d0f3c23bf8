import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { signedInApp } from '../testing/signedInApp';
import { DMPatientListHeader } from './DMPatientListHeader';
import { readOptions } from './options';

test('under a single letter stands nobody whom the search before has found', async () => {
  const { app } = await signedInApp();
  const filters: unknown[] = [];
  app.mediator.add('test', {
    onNewPtListFilter: text => void filters.push(text),
    onUpdatePtListDischargeFilter: colour => void filters.push(colour),
  });
  const header = new DMPatientListHeader(
    app,
    { openPanel: () => {} },
    { option_menu_config: readOptions(localStorage, {}) },
  );
  document.body.append(header.render());
  await page.getByRole('button', { name: 'Filter DC' }).click();
  await page.getByRole('button', { name: 'Search' }).click();
  const field = page.getByRole('searchbox', { name: 'Search patient list' });
  await field.fill('garrowby');
  await expect.poll(() => filters).toEqual([1, 'garrowby']);
  await field.fill('b');
  await expect.poll(() => filters).toEqual([1, 'garrowby', '', 1]);
});
