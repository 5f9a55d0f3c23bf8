import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { allAnswered, atRest, openApp } from './support';

/** Where the keyboard stands, as a screen reader names it. */
async function focused(page: Page): Promise<string> {
  await atRest(page);
  const snapshot = await page.locator(':focus').ariaSnapshot();
  return /\w+ ".*?"/.exec(snapshot)?.[0] ?? snapshot;
}

test('by keyboard and ear alone: each control says whose it is, and the way back leads to where one was', async () => {
  const { page } = await openApp({
    stored: { k7r_dm_options_menu_auto_toggle_day_night: 'false', k7r_pt_list_view_selected: 'Night' },
  });
  await signIn(page);
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
    return focused(page);
  };
  await page.getByRole('checkbox', { name: 'Repeat chest film, ABERNALD, ROSALIND' }).focus();
  expect(await press('Tab')).toBe('button "Actions for ABERNALD, ROSALIND"');
  const actions = page.getByRole('dialog', { name: 'Actions for ABERNALD, ROSALIND' });
  await press('Enter');
  await actions.getByText('Medicine Blue').waitFor();
  expect(await press('Home')).toBe('button "DC Plan"');
  await press('Enter');
  await expect
    .poll(() => focused(page))
    .toMatch(/^heading "Discharge Plan ABERNALD, ROSALIND\s+F \d+y 4E 12"$/);
  await page.getByRole('button', { name: 'Close' }).focus();
  expect(await press('Enter')).toBe('button "Actions for ABERNALD, ROSALIND"');

  await press('Enter');
  await actions.waitFor();
  expect(await press('End')).toBe('button "Select patients"');
  expect(await press('Enter')).toBe('checkbox "Select ABERNALD, ROSALIND"');
  await press('Space');
  await page.getByRole('button', { name: 'Sign-out' }).waitFor();
  expect(await press('Escape')).toBe('button "Actions for ABERNALD, ROSALIND"');

  await page.getByRole('button', { name: 'Menu' }).focus();
  await press('Enter');
  await page.getByRole('button', { name: 'About' }).focus();
  expect(await press('Enter')).toBe('heading "About"');
  expect(await press('Escape')).toBe('button "Menu"');

  await page.getByRole('button', { name: 'Search' }).focus();
  expect(await press('Enter')).toBe('searchbox "Search patient list"');
  await page.keyboard.type('birchley');
  await page
    .getByRole('status')
    .getByText(/^2 of \d+ patients$/)
    .waitFor();
  expect(await press('Escape')).toBe('button "Search"');
});

test('who saves, discards or deletes in a chart by keyboard goes on where they have written', async () => {
  const { page } = await openApp();
  await signIn(page);
  await page.locator('.k7r-dm-patient-name', { hasText: 'BIRCHLEY' }).first().click();
  await page.getByRole('button', { name: 'Select a section' }).click();
  await page.getByRole('dialog', { name: 'Sections' }).getByRole('button', { name: 'Handoff' }).click();
  const press = async (name: string) => {
    await page.getByRole('button', { name }).focus();
    await page.keyboard.press('Enter');
  };
  await page.getByPlaceholder('Add new event...').fill('Fell at 3');
  await press('Save Changes');
  await page.getByText('All changes saved successfully.').waitFor();
  await expect.poll(() => focused(page)).toBe('heading "Events"');
  await press('Delete Fell at 3');
  expect(await focused(page)).toBe('heading "Events"');
  await press('Discard');
  await page.getByRole('button', { name: 'Delete Fell at 3' }).waitFor();
  expect(await focused(page)).toBe('heading "Events"');
  await page.getByPlaceholder('Add new task...').fill('Weigh');
  await press('Save Changes');
  await page.getByRole('textbox', { name: 'Task', exact: true }).last().waitFor();
  await expect.poll(() => focused(page)).toMatch(/^heading "Tasks?/);
});

test.each(['100%', '200%'])(
  'each stop of the keyboard in a chart is in sight, between header and footer: text of %s',
  async size => {
    const { page } = await openApp();
    await signIn(page);
    await page.locator('.k7r-dm-patient-name', { hasText: 'BIRCHLEY' }).first().click();
    await page.getByRole('button', { name: 'Select a section' }).click();
    await page.getByRole('dialog', { name: 'Sections' }).getByRole('button', { name: 'Handoff' }).click();
    await page.getByRole('textbox', { name: 'New task' }).waitFor();
    await allAnswered(page); // what comes late moves the others
    await page.evaluate(size => document.documentElement.style.setProperty('font-size', size), size);
    await atRest(page);
    const stops: (string | undefined)[] = [];
    while (!stops.at(-1)?.includes('Next patient') && stops.length < 60) {
      await page.keyboard.press('Tab');
      stops.push(
        await page.evaluate(async () => {
          await new Promise(requestAnimationFrame);
          const focused = document.activeElement;
          const { x, y, width } = focused?.getBoundingClientRect() ?? new DOMRect();
          const hit = document.elementFromPoint(x + width / 2, y + 4);
          const name = focused?.ariaLabel ?? focused?.textContent ?? '';
          return hit?.closest('.ui-active') && (focused?.contains(hit) || hit.contains(focused))
            ? name
            : `Hidden: ${name}`;
        }),
      );
    }
    expect(stops.length).toBeGreaterThan(20);
    expect(stops.filter(stop => stop?.startsWith('Hidden'))).toEqual([]);
  },
);

test('in the inbox the way back leads to the row that was left, and the focus stands on something after each deed', async () => {
  const { page } = await openApp();
  await signIn(page);
  const shown = page.locator('.ui-active');
  const press = async (name: string | RegExp) => {
    await atRest(page);
    await page.locator('.ui-active, dialog').getByRole('button', { name }).last().focus();
    await page.keyboard.press('Enter');
  };
  await press('Inbox');
  await press(/Orders/);
  const row = shown.locator('.k7r-dm-inbox-row', { hasText: 'Chest film' }).first();
  const id = await row.getAttribute('id');
  await row.locator('[data-action="open"]').focus();
  await page.keyboard.press('Enter');
  await shown.getByText('Ordering Provider:').waitFor();
  await press('Back');
  expect(await focused(page)).toMatch(/^button "BIRCHLEY, TOMAS.*Chest film/); // drawn anew, as it is read now
  await row.getByRole('button', { name: /^Actions for/ }).focus();
  await page.keyboard.press('Enter');
  await press('Co-sign');
  await press(/^(Confirm|Co-sign|Yes)$/);
  await shown.locator(`#${id}`).waitFor({ state: 'detached' });
  expect(await focused(page)).toMatch(/^button "Actions for/);

  await press(/Messages/);
  const rows = shown.locator('.k7r-dm-inbox-row', { hasText: 'Subject:' });
  const menu = async (action: string) => {
    await rows
      .first()
      .getByRole('button', { name: /^Actions for/ })
      .focus();
    await page.keyboard.press('Enter');
    await press(action);
  };
  await menu('Reply');
  await shown.getByLabel('Message', { exact: true }).fill('Yes');
  await press('Send');
  await page.getByText('Message reply successfully sent.').waitFor();
  expect(await focused(page)).toMatch(/^button "Actions for/);
  const count = await rows.count();
  await menu('Delete');
  await press('Confirm');
  await expect.poll(() => rows.count()).toBe(count - 1);
  expect(await focused(page)).toMatch(/^button "Actions for/);

  await page.evaluate(() => window.daxelMobile?.routeStart.open('conversation/601'));
  await shown.getByRole('textbox', { name: 'Message' }).fill('On my way');
  await press('Send');
  await shown.getByText('On my way').first().waitFor();
  await expect.poll(() => focused(page)).toBe('textbox "Message"');
});
