/*
 * Runs the settings app in a browser against a simulated site and follows skills through creation,
 * sync, restore, sharing and deletion. Each test opens the app with `openTab`, acts through
 * visible words and test ids, and then checks the screen, the address or the tables of the site.
 * Answers can be held back or disturbed, which fixes the order of events and produces failures on
 * demand.
 */
import { skillEndpoints } from '@velmora/core/ai-agent/settings/skills/skill-requests';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { comeBackToWindow } from '@velmora/test-kit/come-back-to-window';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { SEEDED_SKILLS } from '@velmora/test-kit/site/agent-skills';
import { expect, test } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import SettingsApp from '../../settings-app';

const { quote, privateQuote, minutes } = SEEDED_SKILLS;

const at = (id: string, pane = 'basic') => `/settings/skill/${id}/${pane}`;
/**
 * `options` is spread last, so a test can replace any of these defaults or add the person with
 * `as`.
 */
const openTab = (path: string, options: Partial<OpenAppOptions> = {}) =>
  openApp({ app: SettingsApp, at: path, seed: ['settings', 'agent-skills'], ...options });

const box = (name: string) => screen.getByRole('textbox', { name, exact: true });
/**
 * Without `exact`, a name also matches as a part of a longer one, and 同步 would find 已同步 too.
 */
const button = (name: string) => screen.getByRole('button', { name, exact: true });
const pane = (name: string) => screen.getByRole('tab', { name });
const row = (words: string) => screen.getByTestId('skill-row').filter({ hasText: words });
const keyError = () => screen.getByTestId('skill-key-error');
/**
 * The search is limited to the open question, because the button behind it can have the same word,
 * as with 刪除.
 */
const answer = (name: string) => screen.getByRole('alertdialog').getByRole('button', { name }).click();

test('a skill can be written without a template, its key is checked here and by the site, and it can be deleted', async () => {
  const { site, path, asked } = await openTab('/settings/skill');
  await screen.getByTestId('create-skill').click();
  await button('下一步').click();
  // The blank card is picked from the start, so no card has to be pressed first. The focus comes
  // from `focusNext` of the dialog.
  await expect.element(box('代號')).toHaveFocus();
  // The save is pressed on another tab. The key is filled in right afterwards without opening 基本,
  // so the failed save must have led back there.
  await pane('權限').click();
  await button('儲存').click();
  await expect.element(keyError()).toHaveTextContent('請填寫代號。');

  await box('代號').fill(' quote ');
  // A single space has to count as an empty field.
  await box('名稱').fill(' ');
  await box('一句話說明').fill('巡一次工地。');
  await box('技能內容').fill('  先看安全設施。');
  await button('儲存').click();
  await expect.element(screen.getByTestId('skill-form-error')).toHaveTextContent('必填欄位');
  await expect.element(keyError()).not.toBeInTheDocument();
  // The empty list shows that the missing name was found before a request to create the skill was
  // sent.
  expect(await site.askedFor(skillEndpoints.create)).toEqual([]);

  await box('名稱').fill('巡檢');
  await pane('權限').click();
  await button('儲存').click();
  // `quote` belongs to a seeded skill. The spaces around the typed key do not hide the duplicate,
  // and the error appears at the key and not as the line of the form.
  await expect.element(keyError()).toHaveTextContent('已經有同一個代號的技能');
  await expect.element(screen.getByTestId('skill-form-error')).not.toBeInTheDocument();
  await expectAccessible();

  await box('代號').fill(' patrol ');
  // Enter on the focused button, instead of a click, lets the test check below that the focus
  // survives the change from a new skill to a saved one.
  (await button('儲存').findElement()).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByTestId('skill-key')).toHaveTextContent('/patrol');
  await expect.element(button('儲存')).toHaveFocus();
  const made = (await site.tables.agentSkills.find({ key: 'patrol' }))!;
  // The key ` patrol ` was stored as `patrol`, but the prompt has kept its two leading spaces.
  expect([path(), made.words.prompt]).toEqual([at(made.id), '  先看安全設施。']);

  // Three presses: the first opens the question, the second confirms it, and the third closes the
  // note about the deletion.
  await button('刪除').click();
  await answer('刪除');
  await answer('知道了');
  await expect.element(row('/patrol')).not.toBeInTheDocument();
  await expect.element(screen.getByTestId('settings-list-panel').getByRole('button').last()).toHaveFocus();
  expect([path(), asked]).toEqual(['/settings/skill', []]);
});

test('a skill that was created from a template names it, and a sync replaces its text', async () => {
  const { site } = await openTab('/settings/skill');
  await screen.getByTestId('create-skill').click();
  await screen.getByText('/minutes 會議紀錄').click();
  await expectAccessible();
  // `times: 1` makes just the first read fail, so the second press of 下一步 succeeds with the same
  // card.
  await site.disturb({
    path: `${skillEndpoints.templates.path}/${minutes}`,
    times: 1,
    answer: { status: 404, body: { message: '不再分享' } },
  });
  await button('下一步').click();
  await expect.element(screen.getByRole('dialog').getByRole('alert')).toHaveTextContent('不再分享');
  await button('下一步').click();
  await expect.element(box('代號')).toHaveValue('minutes');

  await box('名稱').fill('工地會議');
  await button('儲存').click();
  await expect.element(screen.getByTestId('template-source')).toHaveTextContent('會議紀錄');
  // This change stays unsaved, which adds the warning about unsaved changes to the question.
  await box('一句話說明').fill('改到一半');
  await button('同步').click();
  await expect.element(screen.getByRole('alertdialog')).toHaveTextContent('還沒儲存的改動也會被換掉');
  await answer('同步');
  // The sync replaces the saved name 工地會議 as well as the unsaved description.
  await expect.element(box('名稱')).toHaveValue('會議紀錄');
  await expect.element(box('一句話說明')).toHaveValue('把談話整理成決議和待辦。');
  await expect.element(button('已同步')).toBeDisabled();
});

test('a template that is still being read does not open once another card was picked', async () => {
  const { site } = await openTab('/settings/skill');
  await screen.getByTestId('create-skill').click();
  await screen.getByText('/minutes 會議紀錄').click();
  // The answer is held, not the request, so the blank card is picked while the read is certainly
  // under way.
  const held = await site.hold(skillEndpoints.template, { at: 'response' });
  await button('下一步').click();
  await held.arrived();
  await screen.getByTestId('new-skill-blank-card').click();
  await held.release();
  await button('下一步').click();
  // Had the late answer still counted, the key would be `minutes`.
  await expect.element(box('代號')).toHaveValue('');
});

test('Escape in the dialog discards the new skill', async () => {
  await openTab('/settings/skill');
  await screen.getByTestId('create-skill').click();
  // Escape has an effect only once the dialog is there, so the test waits for it.
  await expect.element(screen.getByTestId('new-skill-blank-card')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByText('從左側選一個技能')).toBeVisible();
});

test('a restore within a minute after the last save updates the form', async () => {
  await openTab(at(quote));
  await box('技能內容').fill('剛存的內容');
  await button('儲存').click();
  // The button is enabled again when the save has ended, so the history opened below includes that
  // version.
  await expect.element(button('儲存')).toBeEnabled();
  // An unsaved change, to show that the restore also replaces the draft.
  await box('名稱').fill('改到一半');
  await button('版本紀錄').click();
  await screen.getByTestId('history-row').last().click();
  await expect.element(screen.getByTestId('skill-history-content')).not.toHaveTextContent('剛存的內容');
  await button('還原成這個版本').click();
  await answer('還原');
  await button('關閉').click();
  await expect.element(box('技能內容')).toHaveValue('列出品項、數量和單價。');
  await expect.element(box('名稱')).toHaveValue('估價單');
});

test('the owner can share a skill as a template, and once this is turned off, no later save shares it again', async () => {
  const { site } = await openTab(at(quote, 'permission'));
  // Reads the table anew on each call, so that `poll` can notice the change.
  const listing = () => site.tables.templateListings.find({ templateId: quote });
  await screen.getByTestId('skill-shared-as-template').click();
  await button('儲存').click();
  await expect.poll(listing).toMatchObject({ isShared: true });

  // Sharing is turned off in the table, behind the back of the open form. The next save changes
  // just the name and must not send the earlier choice again.
  await site.tables.templateListings.patch((await listing())!.id, { isShared: false });
  await box('名稱').fill('報價單');
  await button('儲存').click();
  // The new name in the list shows that the save has arrived. Checked before that, the listing
  // would prove nothing.
  await expect.element(row('報價單')).toBeVisible();
  expect(await listing()).toMatchObject({ isShared: false });
});

test('a skill that was deleted elsewhere leaves the list when the person returns or saves it, and what they have typed is offered', async () => {
  const { site } = await openTab(at(quote));
  await expect.element(row('粗估')).toBeVisible();
  await site.tables.agentSkills.remove(privateQuote);
  // Holding the list keeps the app between the return to the window and the new answer, and the
  // old row must stay during that time.
  const held = await site.hold(skillEndpoints.list);
  comeBackToWindow();
  await held.arrived();
  // The press that has brought the window to the front may be on a row.
  expect(row('粗估').query()).not.toBeNull();
  await held.release();
  await expect.element(row('粗估')).not.toBeInTheDocument();

  await box('一句話說明').fill('巡一次工地。');
  // The list is not read again here, so it is the save that discovers the deletion.
  await site.tables.agentSkills.remove(quote);
  await button('儲存').click();
  await expect.element(row('估價單')).not.toBeInTheDocument();
  await expect.element(button('複製內容')).toBeVisible();
});

test('an editor may neither share nor delete', async () => {
  await openTab(at(quote, 'permission'), { as: 'chen' });
  await expect.element(screen.getByTestId('skill-shared-as-template')).toBeDisabled();
  await expect.element(button('儲存')).toBeEnabled();
  // `query()` does not wait. The enabled save button above shows that the form is ready by now.
  expect(button('刪除').query()).toBeNull();
});

test('a viewer can see the skill and its history, and change neither', async () => {
  const { path } = await openTab(at(quote, 'permission'), { as: 'wu' });
  // The address asks for the permissions, but a viewer is led to the basic pane.
  await expect.poll(path).toBe(at(quote));
  await expect.element(box('技能內容')).toBeDisabled();
  await expect.element(row('/quote')).toHaveTextContent('唯讀');
  await button('版本紀錄').click();
  await screen.getByTestId('history-row').last().click();
  await expect.element(screen.getByTestId('skill-history-content')).toBeVisible();
  expect([button('儲存').query(), button('還原成這個版本').query()]).toEqual([null, null]);
});

test('if a restored skill cannot be read, this is reported, and the form is not changed', async () => {
  const { site } = await openTab(at(quote));
  await box('名稱').fill('改到一半');
  await button('版本紀錄').click();
  await screen.getByTestId('history-row').last().click();
  // Without `times`, each GET of the list fails from here on. The restore itself is not disturbed,
  // just the reading back after it.
  await site.disturb({ path: skillEndpoints.list.path, method: 'GET', answer: { status: 500 } });
  await button('還原成這個版本').click();
  await answer('還原');
  await expect.element(screen.getByTestId('skill-history-reload-error')).toBeVisible();
  await button('關閉').click();
  await expect.element(box('名稱')).toHaveValue('改到一半');
});

test('blocking the owner of the picked template selects the blank card', async () => {
  await openTab('/settings/skill');
  await screen.getByTestId('create-skill').click();
  const card = screen.getByTestId('new-skill-template-box').filter({ hasText: '/minutes' });
  // The card is picked before its owner is blocked, because the picker notes the owner at that
  // moment.
  await card.getByTestId('new-skill-template-card').click();
  await card.getByRole('button', { name: '更多' }).click();
  await screen.getByRole('menuitem', { name: '封鎖' }).click();
  await screen.getByTestId('template-block-question').getByRole('button', { name: '封鎖' }).click();
  await expect.element(screen.getByTestId('new-skill-blank-card')).toHaveAttribute('aria-pressed', 'true');
});
