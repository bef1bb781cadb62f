/*
 * Runs the environments tab against the practice site and checks what a save really sends. The
 * tests edit a local folder and a Cloud Environment, and compare the last request body with the
 * fields that were touched. They also change, hold or fail the site's answers midway, to cover
 * edits from another window, a lost response, unreadable setup texts and a refusal that arrives
 * after closing. The last test covers creating an Environment and being offline.
 */
import { saveEnvironmentEndpoint } from '@velmora/core/ai-agent/environments/environment-edit';
import { environmentSetupEndpoint } from '@velmora/core/ai-agent/environments/environment-setup';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { setOnline } from '@velmora/test-kit/set-online';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import SettingsApp from '../../settings-app';

/**
 * Commands are allowed at the start and recordings are not mentioned, which gives the first test
 * one permission to lose and one to add.
 */
const local = {
  id: 'notes',
  user_id: 'lin',
  kind: 'local',
  name: '筆記',
  path: '/home/lin/notes',
  allow_commands: 1,
};
const button = (name: string) => page.getByRole('button', { name, exact: true });
const box = (name: string) => page.getByRole('textbox', { name, exact: true });
const row = (name: string) => page.getByRole('row').filter({ hasText: name });
const edit = (name: string) => row(name).getByRole('button', { name: /編輯/ }).click();
const expectClosed = () => expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

async function openTab() {
  const opened = await openApp({
    app: SettingsApp,
    at: '/settings/coding-environment',
    seed: ['coding'],
    data: { work_folders: [local] },
  });
  return {
    ...opened,
    // Takes the newest request, so earlier refused attempts do not count. It is undefined if
    // nothing was saved.
    lastSave: async () => (await opened.site.askedFor(saveEnvironmentEndpoint)).at(-1)?.body,
  };
}

test('a save does not restore a permission that was removed in another window', async () => {
  const { site, lastSave } = await openTab();
  await edit('筆記');
  await expect.element(button('執行指令不用先問')).toHaveAttribute('aria-pressed', 'true');
  // A local folder has no setup texts, so their fields must be missing altogether, not merely
  // disabled.
  await expect.element(box('設定腳本')).not.toBeInTheDocument();
  // Happens behind the open form, whose toggle still shows commands as allowed.
  await site.tables.work_folders.patch(local.id, { allow_commands: 0 });

  await button('錄影不用先問').click();
  await box('名稱').fill('  ');
  await expect.element(button('儲存')).toBeDisabled();
  await box('名稱').fill(' 工地筆記 ');
  await userEvent.keyboard('{Enter}');
  await expectClosed();
  // The name arrives trimmed, and `allow_commands` is absent because it was not touched. Sending
  // the form's stale value would have granted the permission again.
  expect(await lastSave()).toEqual({ name: '工地筆記', allow_recordings: true });
  await expect.element(row('工地筆記')).toHaveTextContent('錄影');
  await expect.element(row('工地筆記')).not.toHaveTextContent('執行指令');
  // Focus must return to the button that opened the form, even though the row now has another
  // name.
  await expect.element(row('工地筆記').getByRole('button', { name: /編輯/ })).toHaveFocus();
});

test("a Cloud Environment's form shows its last run, shows errors at their fields, and sends only the name and what was changed", async () => {
  const { site, lastSave } = await openTab();
  // Holding the read keeps the form in the state before its texts arrive, where the script must be
  // disabled.
  const read = await site.hold(environmentSetupEndpoint);
  await edit('書店網站');
  await expect.element(box('設定腳本')).toBeDisabled();
  await read.release();
  await expect.element(box('設定腳本')).toHaveValue('npm install');
  await expect
    .element(page.getByTestId('setup-run'))
    .toHaveTextContent(/完成 · \d{4}\/.*對話：免運門檻改成 800 元.*up to date/);
  await expect.element(button('錄影不用先問')).not.toBeInTheDocument();
  await expectAccessible();

  await box('設定腳本').fill('npm ci');
  // Back to the text that was read, so the script must not appear in the request below.
  await box('設定腳本').fill('npm install');
  await box('環境變數').fill('沒有等號');
  await page.getByRole('combobox', { name: 'GitHub 帳號' }).click();
  await page.getByRole('option', { name: '未選' }).click();
  await button('儲存').click();
  await expect.element(page.getByTestId('environment-variables-error')).toHaveTextContent('第 1 行');
  await expect.element(page.getByTestId('coding-environment-name-error')).not.toBeInTheDocument();

  await box('環境變數').fill('A=1');
  // The site saves this, but its response is lost.
  await site.disturb({ method: 'PATCH', path: saveEnvironmentEndpoint.path, loseResponse: true, times: 1 });
  await button('儲存').click();
  await expectClosed();
  // The null is a real change, clearing the account by choosing 未選. The script is left out since
  // it ended as it began.
  expect(await lastSave()).toEqual({
    name: '書店網站',
    github_credential_id: null,
    environment_variables: 'A=1',
  });
});

test('texts that could not be read cannot be changed and are not sent, and a failed save keeps the form', async () => {
  const { site, lastSave, expectError } = await openTab();
  // This failure has no `times`, so the texts stay unreadable for the whole test, while the failed
  // save below happens once and the second attempt goes through.
  await site.disturb({ path: environmentSetupEndpoint.path, answer: { status: 500 } });
  await site.disturb({
    method: 'PATCH',
    path: saveEnvironmentEndpoint.path,
    times: 1,
    answer: { status: 500 },
  });
  await edit('書店網站');
  await expect.element(page.getByText('讀不到設定腳本與環境變數，請連線後再試。')).toBeVisible();
  await expect.element(box('環境變數')).toBeDisabled();

  await button('儲存').click();
  // A failure that concerns no particular field is shown at the name.
  await expect.element(page.getByTestId('coding-environment-name-error')).toHaveTextContent('沒有存起來');
  await expectError(/Error saving the environment/);
  await button('儲存').click();
  await expectClosed();
  // The name is sent even when unchanged; the unread texts must be absent, or the save could
  // overwrite them with blanks.
  expect(await lastSave()).toEqual({ name: '書店網站' });

  // The form is closed before the site refuses.
  const held = await site.hold(saveEnvironmentEndpoint);
  await edit('書店網站');
  await box('名稱').fill('網站');
  await button('儲存').click();
  // Waits until the request has reached the site, so that cancelling comes after the save has
  // started.
  await held.arrived();
  await button('取消').click();
  await expectClosed();
  // With its row gone, the held save is refused once it is released.
  await site.tables.work_folders.removeWhere({ name: '書店網站' });
  await held.release();
  await expect.element(page.getByText('「網站」：沒有存起來，請再試一次。')).toBeVisible();
  await expectError(/Error saving the environment/);
});

test('a created Environment is listed, and offline none can be created', async () => {
  await openTab();
  await button('建立環境').click();
  await box('名稱').fill('試驗');
  await button('建立').click();
  await expect.element(row('試驗')).toHaveTextContent('雲端');
  // Comes last, since the creation above needs a connection.
  setOnline(false);
  await expect.element(button('建立環境')).toBeDisabled();
});
