/*
 * Tests the branch choice of the coding settings against a practice site whose answers can be
 * refused, lost or held back. Each test picks an option as a person would and then checks that the
 * select and the alert agree with what the site has stored.
 */
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expect, test } from 'vitest';
import SettingsApp from '../settings-app';

test('a choice is saved at once, and after an error the saved choice is shown again', async () => {
  const { screen, site } = await openApp({ app: SettingsApp, at: '/settings/coding' });
  const select = screen.getByRole('combobox', { name: '新對話的分支' });
  async function pickNewBranch() {
    await select.click();
    await screen.getByRole('option', { name: '從預設分支建立新分支' }).click();
  }
  await expect.element(select).toBeVisible();

  // The refused request stores nothing, so the select has to go back to the earlier choice.
  await site.disturb({ path: '/settings/api/coding', times: 1, answer: { status: 500 } });
  await pickNewBranch();
  await expect.element(screen.getByText('沒有儲存成功，請再試一次。')).toBeVisible();
  await expect.element(select).toHaveTextContent('使用同一個分支');

  // Here the site does store the choice and only its answer is lost. The table is checked first,
  // then the select, which must keep the new choice without an alert.
  await site.disturb({ path: '/settings/api/coding', times: 1, loseResponse: true });
  await pickNewBranch();
  await expect
    .poll(() => site.tables.personalSettings.get('lin'))
    .toMatchObject({ branchChoice: 'new_branch' });
  await expect.element(select).toHaveTextContent('從預設分支建立新分支');
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
});

test('that a choice may have been saved is only said until the next read shows it', async () => {
  const { screen, site } = await openApp({ app: SettingsApp, at: '/settings/coding' });
  const select = screen.getByRole('combobox', { name: '新對話的分支' });
  await expect.element(select).toBeVisible();
  const path = '/settings/api/coding';
  await site.disturb({ path, method: 'PATCH', loseResponse: true });
  // The next read is held to keep the alert on screen long enough to be checked. The hold starts
  // after the select is visible, so it does not block the first load.
  const read = await site.hold({ method: 'GET', path });
  await select.click();
  await screen.getByRole('option', { name: '從預設分支建立新分支' }).click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent(NO_RESPONSE_WORDS);
  await read.release();
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
  await expect.element(select).toHaveTextContent('從預設分支建立新分支');
});
