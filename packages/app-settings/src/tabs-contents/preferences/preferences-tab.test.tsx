/*
 * These browser tests open the settings app at the preferences tab, act as the person would, and
 * check both the screen and the tables of the simulated site behind it. Many of them control the
 * timing or outcome of a request: a held request stays open until it is released, and a disturbed
 * one fails or loses its response. Such a control must be set before the click or navigation that
 * sends the request. The theme store and the register of unsaved work outlive a single test, so
 * tests that change them put them back when they finish.
 */
import { accountDeletionEndpoints } from '@velmora/core/settings/account/account-deletion';
import { personalCodeEndpoints } from '@velmora/core/settings/account/personal-code';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import type { Leave } from '@velmora/core/workspace/unsaved-work';
import { themeStore } from '@velmora/core/web/theme/theme';
import { blockEndpoints, blockPerson } from '@velmora/core/conversation/blocks/person-block-requests';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import SettingsApp from '../../settings-app';
import { SEEDED_PROJECTS } from '../../../../../practice-site/src/features/people/seeded-projects';

const at = '/settings/preferences';

test('the dark theme applies at once', async () => {
  // The store belongs to the module and not to the opened app, so without this reset a later test
  // in this file would start in dark mode.
  onTestFinished(() => themeStore.getState().setTheme('system'));
  const { screen } = await openApp({ app: SettingsApp, at });
  // Waiting for the empty list first means that the accessibility check sees the loaded sections
  // and not their loading state.
  await expect.element(screen.getByText('你沒有封鎖任何人')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: '刪除帳號' })).toBeDisabled();
  await expectAccessible();

  await screen.getByRole('radio', { name: '暗色模式' }).click();
  await expect.element(document.documentElement).toHaveClass('dark');
});

// The parts of this test build on each other: the count of requests and the code that was saved
// last carry over from one part to the next.
test('the personal code is saved without spaces at its ends, an error keeps it, and text typed during a save is kept', async () => {
  const { screen, site } = await openApp({ app: SettingsApp, at });
  const box = screen.getByRole('textbox', { name: '個人代號' });
  const save = screen.getByRole('button', { name: '儲存', exact: true });

  await box.fill('AB');
  await save.click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('5 到 15 個字');
  await expect.element(box).toHaveValue('AB');

  await box.fill(' store-ops ');
  await save.click();
  await expect.element(box).toHaveValue('store-ops');
  // The box was rewritten with the trimmed code, so it equals what was saved and leaving loses
  // nothing.
  expect(pageUnsavedWork.isLostBy({ to: '/board' })).toBe(false);

  // 儲存 of the code that this page saved last sends nothing, so it undoes nobody's change. It removes the error message.
  await box.fill('AB');
  await save.click();
  await expect.element(screen.getByRole('alert')).toBeVisible();
  await box.fill('store-ops');
  // The table is changed behind the page, as if the code had been changed in another window. The
  // page still takes "store-ops" for the saved code, but the box must end up with "elsewhere".
  await site.tables.personalSettings.patch('lin', { personalCode: 'elsewhere' });
  await save.click();
  await expect.element(screen.getByText('已儲存')).toBeVisible();
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
  await expect.element(box).toHaveValue('elsewhere');
  // The three requests are "AB", " store-ops " and the second "AB". The last click on the button
  // sent "store-ops" again, which must not add a fourth.
  await expect.poll(() => site.askedFor(personalCodeEndpoints.save)).toHaveLength(3);

  // Holding the request gives the test a moment in which the save of "store-one" is under way and
  // "store-two" can be typed.
  const held = await site.hold(personalCodeEndpoints.save);
  await box.fill('store-one');
  await save.click();
  await held.arrived();
  await box.fill('store-two');
  await held.release();
  // The button is enabled again only after the save has ended, so the next line checks the box
  // after the response and not before it.
  await expect.element(save).toBeEnabled();
  await expect.element(box).toHaveValue('store-two');
  // "store-one" is saved but "store-two" is only typed, so leaving now would lose text.
  expect(pageUnsavedWork.isLostBy({ to: '/board' })).toBe(true);
});

test('leaving while the personal code is being saved asks nothing, and a late refusal offers the text for copying', async () => {
  const { screen, site } = await openApp({ app: SettingsApp, at });
  const box = screen.getByRole('textbox', { name: '個人代號' });
  await box.fill('AB');
  // The hold must be in place before Enter sends the code, or the refusal could arrive while the
  // tab is still open.
  const held = await site.hold(personalCodeEndpoints.save);
  await userEvent.keyboard('{Enter}');
  await held.arrived();
  // The text has already been sent, so it does not count as unsaved work and the change of tab
  // needs no question.
  expect(pageUnsavedWork.isLostBy({ to: '/settings/voice' })).toBe(false);
  await screen.getByRole('button', { name: '聲音' }).click();
  await expect.element(screen.getByRole('heading', { name: '聲音' })).toBeVisible();

  // The refusal arrives when the box is no longer on the screen. The message must therefore appear
  // outside the tab, with a button that copies the refused text.
  await held.release();
  await expect.element(screen.getByText('5 到 15 個字', { exact: false })).toBeVisible();
  await expect.element(screen.getByRole('button', { name: /複製/ })).toBeVisible();
});

test('a personal code that could not be read can be read again', async () => {
  const { path } = personalCodeEndpoints.read;
  const { screen } = await openApp({
    app: SettingsApp,
    at,
    // The settings and the failure are prepared along with the app, so that the tab's first read
    // already meets them. The failure applies once, which lets the second read return
    // "lin-design".
    async prepare(site) {
      const settings = {
        id: 'lin',
        personalCode: 'lin-design',
        branchChoice: 'same',
        usesMemory: true,
      } as const;
      await site.tables.personalSettings.put(settings);
      await site.disturb({ path, answer: { status: 500 }, times: 1 });
    },
  });
  await expect.element(screen.getByRole('alert')).toHaveTextContent('載入個人代號失敗');
  await screen.getByRole('button', { name: '再試一次' }).click();
  await expect.element(screen.getByRole('textbox', { name: '個人代號' })).toHaveValue('lin-design');
});

test('if two people are unblocked quickly, both buttons stay disabled until the list has changed', async () => {
  // The app opens on another tab, so both people are already blocked when the preferences tab is
  // shown.
  const { screen, http, router, site } = await openApp({ app: SettingsApp, at: '/settings/calendar' });
  for (const id of ['chen', 'wu']) await blockPerson(http, id);
  await router.navigate(at);
  const buttons = screen.getByRole('button', { name: '解除封鎖' });
  await expect.element(buttons).toHaveLength(2);
  // Both requests are held. Otherwise the first could finish before the second click, and the test
  // would not see two rows busy at the same time.
  const held = await site.hold(blockEndpoints.unblock, { times: 2 });
  await buttons.first().click();
  await buttons.last().click();
  // The first button is checked after the second click, because starting the second request must
  // not enable the first row again.
  await expect.element(buttons.first()).toBeDisabled();
  await expect.element(buttons.last()).toBeDisabled();
  await held.release();
  await expect.element(screen.getByText('你沒有封鎖任何人')).toBeVisible();
});

test('an unblocked person disappears from the list', async () => {
  const { screen, http, router, site } = await openApp({ app: SettingsApp, at: '/settings/calendar' });
  // If only the response was lost, blocking and unblocking have not failed.
  await site.disturb({ path: `${blockEndpoints.block.path}*`, method: 'POST', loseResponse: true, times: 1 });
  // The block is stored although its response is lost. If that counted as a failure, this call
  // would reject and end the test here.
  await blockPerson(http, 'chen');
  // Unblocking uses the same path with another method, so the method decides which request loses
  // its response.
  await site.disturb({
    path: `${blockEndpoints.block.path}*`,
    method: 'DELETE',
    loseResponse: true,
    times: 1,
  });
  await router.navigate(at);
  await screen.getByRole('button', { name: '解除封鎖' }).click();
  await expect.element(screen.getByText('你沒有封鎖任何人')).toBeVisible();
});

test('an account is deleted only if its email is typed and the person is in no project, and then signs out', async () => {
  const signOut = vi.fn(async () => 'signed-out' as const);
  const { screen, site } = await openApp({
    app: SettingsApp,
    at,
    // A member of a project cannot delete the account, so the seeded memberships are removed
    // first.
    prepare: (site) => site.tables.projectMembers.removeWhere({ personId: 'lin' }),
    services: { signOut },
  });
  const confirm = screen.getByRole('button', { name: '永久刪除帳號' });
  const email = screen.getByPlaceholder('lin@velmora.example');

  await screen.getByRole('button', { name: '刪除帳號' }).click();
  await email.fill('chen@velmora.example');
  await expect.element(confirm).toBeDisabled();

  // The membership is added after the page has opened, so the refusal must come in answer to the
  // deletion itself.
  await site.tables.projectMembers.put({ id: 'joined', projectId: SEEDED_PROJECTS.atrium, personId: 'lin' });
  // The capital letters differ from the account's email, yet the button becomes usable: the
  // comparison ignores them.
  await email.fill('LIN@velmora.example');
  await confirm.click();
  await expect.element(screen.getByText(/請先離開這些專案/)).toBeVisible();
  await expect.element(screen.getByText(/你還在下面的專案裡/)).toBeInTheDocument();
  expect(signOut).not.toHaveBeenCalled();

  await site.tables.projectMembers.remove('joined');
  // This time the deletion goes through and only its response is lost. The person must still be
  // signed out.
  await site.disturb({ path: accountDeletionEndpoints.remove.path, loseResponse: true, times: 1 });
  await confirm.click();
  await expect.poll(() => signOut).toHaveBeenCalledOnce();
  // One request was refused because of the project and one deleted the account. A third would mean
  // that the lost response had led to another deletion.
  await expect.poll(() => site.askedFor(accountDeletionEndpoints.remove)).toHaveLength(2);
  expect(await site.tables.people.get('lin')).toBeUndefined();
});

test('a sign-out question about unsaved work comes before the account is deleted', async () => {
  const signOut = vi.fn(async () => 'signed-out' as const);
  const { screen, site, asked } = await openApp({
    app: SettingsApp,
    at,
    prepare: ({ tables }) => tables.projectMembers.removeWhere({ personId: 'lin' }),
    services: { signOut },
  });
  // The question is asked only before signing out. For other ways of leaving, null means that
  // there is nothing to ask.
  const questionBefore = (leave: Leave) => (leave === 'sign-out' ? '仍要登出嗎？' : null);
  // The hold returns the function that ends it, which runs after the test so that later tests are
  // not asked this question.
  onTestFinished(pageUnsavedWork.hold({ questionBefore }));
  await screen.getByRole('button', { name: '刪除帳號' }).click();
  await screen.getByPlaceholder('lin@velmora.example').fill('lin@velmora.example');
  // The first round has count 0 and the answer false, the second has count 1 and the answer true.
  // Questions stay in the list, so its expected length is 1 and then 2.
  for (const [count, answer] of [false, true].entries()) {
    await screen.getByRole('button', { name: '永久刪除帳號' }).click();
    await expect.poll(() => asked).toHaveLength(count + 1);
    // No deletion may have been sent while the question is open. In the second round this also
    // proves that the earlier refusal sent nothing.
    expect(await site.askedFor(accountDeletionEndpoints.remove)).toEqual([]);
    asked[count]!.answer(answer);
  }
  await expect.poll(() => signOut).toHaveBeenCalledOnce();
  // The sign-out that follows the deletion must not ask the same question a second time.
  expect(asked).toHaveLength(2);
});
