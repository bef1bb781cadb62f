/*
 * Browser tests of the project profile, run in the settings app against the practice site. Many of
 * them turn on timing: `site.hold` keeps a request waiting, `arrived` confirms that it was sent,
 * and `release` lets the answer through, so the test can act in between. `site.disturb` makes a
 * request fail. Results are checked on the screen, in the path and in the site's tables.
 */
import { memberEndpoints } from '@velmora/core/settings/project/members/member-requests';
import { profileEndpoints } from '@velmora/core/settings/project/profile/profile-requests';
import { projectDetailPath } from '@velmora/core/settings/settings-tabs';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { MARKET } from '../../../../../../practice-site/src/features/projects/seed';
import SettingsApp from '../../../settings-app';

const LIST = '/settings/projects';

/**
 * `as` picks the signed-in person, and with it what they may do and what they own in the project.
 */
const openProfile = (as: string) =>
  openApp({ app: SettingsApp, at: projectDetailPath(MARKET.project), as, seed: ['projects'] });

test('a new name is shown in the heading, and a refused code stays in its input', async () => {
  const { screen, site } = await openProfile('lin');
  const heading = screen.getByRole('heading', { level: 1 });
  // The page has a save button for the profile and one for the code, so the steps below take the
  // code's with `last()`.
  const save = screen.getByRole('button', { name: '儲存', exact: true });

  // The hold must be in place before Enter sends the request.
  const held = await site.hold(profileEndpoints.change);
  await screen.getByRole('textbox', { name: '專案名稱' }).fill('假日市集');
  await userEvent.keyboard('{Enter}');
  await held.arrived();
  // Typed while the save is pending. The heading must take the saved 假日市集, while the box keeps the
  // longer 假日市集二店.
  await userEvent.keyboard('二店');
  await held.release();
  await expect.element(heading).toHaveTextContent('專案 › 假日市集');
  await expect.element(screen.getByRole('textbox', { name: '專案名稱' })).toHaveValue('假日市集二店');

  const code = screen.getByRole('textbox', { name: '專案代號' });
  // Nothing was edited, so this click reads the code again and sends no change.
  await save.last().click();
  const { value: saved } = (await code.findElement()) as HTMLInputElement;
  // Two characters, below the minimum of five, so the site refuses it.
  await code.fill('市集');
  await save.last().click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('5 到 15 個字');
  await expect.element(code).toHaveValue('市集');
  // The unchanged code was not sent.
  await expect.poll(() => site.askedFor(profileEndpoints.changeCode)).toHaveLength(1);
  await expectAccessible();
  // With the saved code back in place there is nothing unsaved, and submitting clears the old
  // error.
  await code.fill(saved);
  await save.last().click();
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
});

test('a person who returns to a form before it is saved sees there what they have saved', async () => {
  const { screen, site } = await openProfile('lin');
  const name = screen.getByRole('textbox', { name: '專案名稱' });
  const held = await site.hold(profileEndpoints.change);
  await name.fill('假日市集');
  await userEvent.keyboard('{Enter}');
  await held.arrived();
  // Changing tabs removes the form while its save is still pending.
  await screen.getByRole('tab', { name: '成員' }).click();
  await expect.element(name).not.toBeInTheDocument();
  await screen.getByRole('tab', { name: '專案', exact: true }).click();
  await expect.element(name).toBeVisible();
  // Released only after the form is drawn again, so the new form must pick up a save that the old
  // one started.
  await held.release();
  await expect.element(name).toHaveValue('假日市集');
});

test('a person who leaves a project first gives what they own in it to another member, and then returns to the list', async () => {
  const { screen, site, path } = await openProfile('chen');
  await screen.getByRole('button', { name: '離開專案' }).click();
  // 陳 owns one skill here, so the hand-over dialog opens in place of the plain confirmation.
  await expect.element(screen.getByText('技能：1')).toBeVisible();
  await screen.getByRole('combobox', { name: '轉讓給' }).click();
  await screen.getByRole('option', { name: /吳思穎/ }).click();
  // If the dialog is closed during the request, an error is still reported.
  await site.disturb({
    method: 'DELETE',
    path: memberEndpoints.remove.path,
    answer: { status: 500 },
    times: 1,
  });
  // The disturbance counts once: this first removal gets status 500, and the second attempt below
  // goes through.
  const held = await site.hold(memberEndpoints.remove);
  await screen.getByRole('button', { name: '轉讓並離開' }).click();
  await held.arrived();
  await screen.getByRole('button', { name: '取消' }).click();
  await held.release();
  await expect.element(screen.getByText('「週末市集」：轉讓失敗')).toBeVisible();

  // The second attempt starts afresh, so the receiver has to be chosen again.
  await screen.getByRole('button', { name: '離開專案' }).click();
  await screen.getByRole('combobox', { name: '轉讓給' }).click();
  await screen.getByRole('option', { name: /吳思穎/ }).click();
  await screen.getByRole('button', { name: '轉讓並離開' }).click();
  // A further question names a board, and leaving waits for its answer.
  await expect.element(screen.getByText('看板「攤位安排」')).toBeVisible();
  await screen.getByRole('button', { name: '確定' }).click();
  await expect.poll(path).toBe(LIST);
  expect(await site.tables.projectMembers.find({ projectId: MARKET.project, personId: 'chen' })).toBe(
    undefined,
  );
});

test('a late response to leaving does not move a person who has opened another tab', async () => {
  const { screen, site, path, router } = await openProfile('wu');
  await screen.getByRole('button', { name: '離開專案' }).click();
  const held = await site.hold(memberEndpoints.remove);
  await screen.getByRole('button', { name: '離開', exact: true }).click();
  await held.arrived();
  // Moves away while the removal is still pending.
  await router.navigate('/settings/calendar');
  await expect.element(screen.getByRole('heading', { name: '行事曆' })).toBeVisible();
  await held.release();
  // Waits for the removal to take effect first; checking the path at once could pass before the
  // late answer had any chance to move the person.
  await expect
    .poll(() => site.tables.projectMembers.find({ projectId: MARKET.project, personId: 'wu' }))
    .toBe(undefined);
  expect(path()).toBe('/settings/calendar');
});

test('a project is deleted by its last member, who types its saved name', async () => {
  const { screen, site, path } = await openApp({
    app: SettingsApp,
    at: projectDetailPath(MARKET.project),
    seed: ['projects'],
    // Removes the other members before the app opens, which leaves the signed-in person as the
    // last one.
    prepare: async ({ tables }) => {
      for (const personId of ['chen', 'wu'])
        await tables.projectMembers.removeWhere({ projectId: MARKET.project, personId });
    },
  });
  await expect.element(screen.getByText(/唯一的擁有者/)).toBeVisible();
  // An unsaved name. The question must still ask for the saved 週末市集.
  await screen.getByRole('textbox', { name: '專案名稱' }).fill('別的名字');
  await screen.getByRole('button', { name: '刪除專案' }).click();
  // The button on the page has the same label, so the confirm button is looked up inside the
  // dialog.
  const question = screen.getByRole('alertdialog');
  const confirm = question.getByRole('button', { name: '刪除專案' });
  await expect.element(question.getByRole('textbox')).toHaveFocus();
  // The trailing space makes the text differ from the name, so confirming stays disabled until
  // Backspace removes it.
  await userEvent.keyboard('週末市集 ');
  await expect.element(confirm).toBeDisabled();
  await userEvent.keyboard('{Backspace}');
  await expectAccessible();
  await confirm.click();
  await expect.poll(path).toBe(LIST);
  // The row remains in the table and is marked with `deletedAt`.
  expect((await site.tables.projects.get(MARKET.project))?.deletedAt).toBeDefined();
});
