/*
 * Tests the members tab in a browser, inside the whole settings app and against a simulated site.
 * Each test opens its own app with `openTab` and finds things by role and visible words.
 * `site.disturb` makes requests late, failed or unanswered, and `site.hold` stops one until it is
 * released. So the tests decide what happens while a request is still open, which is what many of
 * them are about.
 */
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { invitationEndpoints } from '@velmora/core/settings/project/joining/invitation-requests';
import { joinRequestEndpoints } from '@velmora/core/settings/project/joining/join-request-requests';
import { memberEndpoints } from '@velmora/core/settings/project/members/member-requests';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { clickHere } from '@velmora/test-kit/mouse';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import SettingsApp from '../../../settings-app';

const PROJECT = '7a1e0000-0000-4000-8000-000000000001';

/**
 * Opens the tab and waits for a row that is known to exist, so a test starts with a list that has
 * been read. `options` is spread last and can replace the defaults: `{ as: 'wu' }` opens the app
 * as another person. The returned locators search only when they are used, so `dialog` and
 * `question` may be returned before either exists.
 */
async function openTab(options: Partial<OpenAppOptions> = {}) {
  const at = `/settings/projects/${PROJECT}/members`;
  const opened = await openApp({ app: SettingsApp, at, seed: ['projects'], ...options });
  const { screen } = opened;
  const row = (name: string) => screen.getByRole('row').filter({ hasText: name });
  await expect.element(row('吳思穎')).toBeVisible();
  return {
    ...opened,
    row,
    // Without a name it stands for all sub-tabs, which the test for read access counts.
    subTab: (name = '') => screen.getByRole('tablist', { name: '成員與申請' }).getByRole('tab', { name }),
    dialog: screen.getByRole('dialog'),
    question: screen.getByRole('alertdialog'),
  };
}

test('three roles selected within a second on a slow site are all saved, and the panel shows them meanwhile', async () => {
  const { screen, site, row, question } = await openTab();
  await expectAccessible();
  // Each answer comes 300 ms late, so the clicks below are made while an earlier change is still
  // being saved.
  await site.disturb({ method: 'PATCH', path: memberEndpoints.setRoles.path, lateMs: 300 });
  const cell = row('吳思穎').getByRole('button', { name: '角色' });
  await cell.click();
  for (const name of ['擁有者', '企劃', '現場人員'])
    await screen.getByText(name, { exact: true }).last().click();
  // The answer to the first change knows nothing of the later clicks, and must not take their
  // ticks away.
  for (const name of ['擁有者', '企劃', '現場人員'])
    await expect.element(screen.getByRole('checkbox', { name })).toBeChecked();
  // The chips are neighbours without text between them, so the names run together.
  await expect.element(cell).toHaveTextContent('擁有者企劃現場人員');
  await expectAccessible();
  await userEvent.keyboard('{Escape}');
  await expect.element(cell).toHaveFocus();

  // 陳柏翰 has access to the table of one of his boards only because of this role.
  const roles = row('陳柏翰').getByRole('button', { name: '角色' });
  await roles.click();
  // This is the member's only role, so the change takes it away and leaves none.
  await screen.getByRole('checkbox', { name: '企劃' }).click();
  await expect.element(question).toHaveTextContent('看板「攤位安排」');
  // The focus starts on the button that changes nothing, so an Enter pressed too early deletes no
  // view.
  await expect.element(question.getByRole('button', { name: '取消' })).toHaveFocus();
  await question.getByRole('button', { name: '確定' }).click();
  // The dash is what the role button shows for an empty list of roles.
  await expect.element(roles).toHaveTextContent('—');
  await expect.element(question).not.toBeInTheDocument();
  // Saving the roles of one member must leave those of the other one as they were.
  await expect.element(cell).toHaveTextContent('擁有者企劃現場人員');
});

test('the person is asked before they take away a role of their own, and then has no buttons for what needs it', async () => {
  const { screen, site, row, asked } = await openTab();
  await row('吳思穎').getByRole('button', { name: '角色' }).click();
  // This gives the role to somebody else, which needs no question. The first entry in `asked`
  // comes from the person's own row below.
  await screen.getByRole('checkbox', { name: '擁有者' }).click();
  await expect.element(row('吳思穎')).toHaveTextContent('擁有者');
  await userEvent.keyboard('{Escape}');

  await row('林怡君').getByRole('button', { name: '角色' }).click();
  const owner = screen.getByRole('checkbox', { name: '擁有者' });
  await owner.click();
  await expect.poll(() => asked).toHaveLength(1);
  // A refusal ends the change before anything is ticked or sent, so the box stays as it was.
  asked[0]!.answer(false);
  await expect.element(owner).toBeChecked();
  // The one request is the role given to the other member above.
  expect(await site.askedFor(memberEndpoints.setRoles)).toHaveLength(1);

  await owner.click();
  await expect.poll(() => asked).toHaveLength(2);
  asked[1]!.answer(true);
  // The right to remove others went with the role, so the button disappears from their rows.
  await expect.element(row('吳思穎').getByRole('button', { name: '移除' })).not.toBeInTheDocument();
});

test('the dialog for giving everything away names its member, offers everybody else, and removes only that member', async () => {
  const { screen, site, row, dialog, question } = await openTab();
  const remove = row('陳柏翰').getByRole('button', { name: '移除' });
  await remove.click();
  await expect.element(dialog).toHaveTextContent(/陳柏翰 chen@.*技能：1看板：1/);
  const confirm = dialog.getByRole('button', { name: '轉讓並移除' });
  // Nobody has been picked yet, and without a receiver there is nothing to confirm.
  await expect.element(confirm).toBeDisabled();
  await expectAccessible();

  const receiver = dialog.getByRole('combobox', { name: '轉讓給' });
  // This is part of an address and not of a name, so it shows that the search also covers
  // addresses. Exactly one option may be left.
  await receiver.fill('wu@');
  await expect.element(screen.getByRole('option')).toHaveTextContent('吳思穎');
  await userEvent.keyboard('{Enter}');
  await confirm.click();
  await expect.element(question).toHaveTextContent('看板「攤位安排」');
  // Escape must close only the question on top. The dialog stays open below it and keeps the
  // chosen receiver.
  await userEvent.keyboard('{Escape}');
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(receiver).toHaveValue('吳思穎');

  // The error arrives when the person has already opened the dialog for somebody else.
  const refused = await site.hold(memberEndpoints.remove, { at: 'response' });
  await confirm.click();
  await refused.arrived();
  await userEvent.keyboard('{Escape}');
  await row('吳思穎').getByRole('button', { name: '移除' }).click();
  await expect.element(question).toHaveTextContent('確定要移除 吳思穎 嗎？');
  // The dialog that could have shown the answer is closed. The failure therefore appears above the
  // list and names its member, since another member's question is open by now.
  await refused.release();
  await expect.element(screen.getByText('「陳柏翰」：移除失敗')).toBeInTheDocument();
  await expect.element(question).toHaveTextContent('確定要移除 吳思穎 嗎？');
  await question.getByRole('button', { name: '取消' }).click();

  await remove.click();
  await receiver.click();
  // With this receiver the site asks nothing about the board, so one press on the confirm button
  // is enough.
  await screen.getByRole('option', { name: '林怡君' }).click();
  await confirm.click();
  await expect.element(row('陳柏翰')).not.toBeInTheDocument();
  // This member was asked about in between, but that question was cancelled.
  await expect.element(row('吳思穎')).toBeVisible();
});

test('a removal that gives everything away and is refused after the person has left the list is reported', async () => {
  const { screen, site, row, dialog, router } = await openTab();
  await row('陳柏翰').getByRole('button', { name: '移除' }).click();
  await dialog.getByRole('combobox', { name: '轉讓給' }).click();
  await screen.getByRole('option', { name: '林怡君' }).click();
  const held = await site.hold(memberEndpoints.remove);
  // The held request gets this error once it is released. `times: 1` limits the failure to a
  // single request.
  await site.disturb({ path: memberEndpoints.remove.path, times: 1, answer: { status: 500 } });
  await dialog.getByRole('button', { name: '轉讓並移除' }).click();
  await held.arrived();
  await router.navigate('/settings/memory');
  // Shows that the other page is open before the error arrives, so the message can't come from the
  // list.
  await expect.element(screen.getByText('使用記憶')).toBeVisible();
  await held.release();
  await expect.element(screen.getByText('「陳柏翰」：移除失敗')).toBeVisible();
});

test('a role that is not taken away, because the site asks first, is reported after the person has left the list', async () => {
  const { screen, site, row, router } = await openTab();
  await row('陳柏翰').getByRole('button', { name: '角色' }).click();
  const held = await site.hold(memberEndpoints.setRoles);
  await screen.getByRole('checkbox', { name: '企劃' }).click();
  await held.arrived();
  await router.navigate('/settings/memory');
  await expect.element(screen.getByText('使用記憶')).toBeVisible();
  await held.release();
  // The site's question about the board has no place to appear once the list is gone. The change
  // counts as failed, and the message names the member.
  await expect.element(screen.getByText('「陳柏翰」變更角色失敗')).toBeVisible();
});

test('a person who leaves returns to the list, and a person with read access can do nothing else', async () => {
  const { screen, site, row, question, subTab, path } = await openTab({ as: 'wu' });
  // Only the list of members is left, without the requests and invitations.
  expect(subTab().all()).toHaveLength(1);
  // The person's own row still has a button, but it is named for leaving and not for removing.
  expect(screen.getByRole('button', { name: '移除' }).all()).toEqual([]);
  await expect.element(row('陳柏翰').getByRole('button', { name: '角色' })).toBeDisabled();
  await row('吳思穎').getByRole('button', { name: '離開' }).click();
  await question.getByRole('button', { name: '確定' }).click();
  await expect.poll(path).toBe('/settings/projects');
  // Looks into the data of the site, because the changed address alone doesn't prove that the
  // membership has ended.
  expect(await site.tables.projectMembers.find({ projectId: PROJECT, personId: 'wu' })).toBeUndefined();
});

test('an invitation is sent with Enter, another one may follow, and a cancelled one disappears', async () => {
  const { screen, site, row, subTab, dialog, question } = await openTab();
  await screen.getByRole('button', { name: '邀請成員' }).click();
  const box = dialog.getByRole('textbox');
  // Typed without a click into the box, so the dialog must have put the focus there. A name is no
  // address, and Enter must send nothing.
  await userEvent.keyboard('王小明{Enter}');
  expect(await site.askedFor(invitationEndpoints.invite)).toEqual([]);
  await userEvent.clear(box);

  const sending = await site.hold(invitationEndpoints.invite);
  await userEvent.keyboard('new@atrium.example{Enter}');
  await sending.arrived();
  // While the invitation is being sent, the button says so and can't send it a second time.
  await expect.element(dialog.getByRole('button', { name: '寄送中…' })).toBeDisabled();
  await sending.release();
  await expect.element(dialog.getByRole('status')).toHaveTextContent('已寄出邀請到 new@atrium.example');
  // After a success the box is empty and focused, ready for the next address.
  await expect.element(box).toHaveValue('');
  await expect.element(box).toHaveFocus();
  await expectAccessible();
  await userEvent.keyboard('wu@velmora.example{Enter}');
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('這個人已經是專案成員。');
  // A refused address stays in the box, so it can be corrected.
  await expect.element(box).toHaveValue('wu@velmora.example');
  await userEvent.clear(box);
  await userEvent.keyboard('王@例子.公司');
  // Characters outside of ASCII must stay exactly as they were typed.
  await expect.element(box).toHaveValue('王@例子.公司');
  await userEvent.clear(box);
  // Behind an address that is refused, the next one may have been typed, or only its missing end.
  for (const [typed, left] of [
    ['next@atrium.example', 'next@atrium.example'],
    ['.tw', 'wu@velmora.example.tw'],
  ] as const) {
    const known = await site.hold(invitationEndpoints.invite);
    await userEvent.keyboard('wu@velmora.example{Enter}');
    await known.arrived();
    await userEvent.keyboard(typed);
    await known.release();
    // The message now names the refused address, because the box contains something else.
    await expect.element(dialog.getByRole('alert')).toHaveTextContent('「wu@velmora.example」：這個人');
    await expect.element(box).toHaveValue(left);
    await userEvent.clear(box);
  }
  const refused = await site.hold(invitationEndpoints.invite);
  await userEvent.keyboard('wu@velmora.example{Enter}');
  await refused.arrived();
  // The dialog closes without a question, because the typed address has already been sent.
  await userEvent.keyboard('{Escape}');
  // The invitation is still unanswered, so signing out now would lose its result.
  expect(pageUnsavedWork.isLostBy('sign-out')).toBe(true);
  await refused.release();
  // The dialog is closed, so the refusal must appear outside of it and say which address it is
  // about.
  await expect.element(screen.getByText('「wu@velmora.example」：這個人已經是專案成員。')).toBeVisible();

  await subTab('邀請中').click();
  await row('new@atrium.example').getByRole('button', { name: '取消' }).click();
  await question.getByRole('button', { name: '確定' }).click();
  await expect.element(row('new@atrium.example')).not.toBeInTheDocument();
  await expect.element(row('baker@market.example')).toBeVisible();
});

test('that an invitation may have been cancelled is only said until the list was read again', async () => {
  const { screen, site, row, subTab, question } = await openTab();
  await subTab('邀請中').click();
  const invited = row('baker@market.example');
  await invited.getByRole('button', { name: '取消' }).click();
  // The site carries out the cancellation but its answer is lost, so the app can't know whether it
  // worked.
  await site.disturb({ path: invitationEndpoints.cancel.path, method: 'DELETE', loseResponse: true });
  // Holding the next read keeps the uncertain state on the screen long enough to check its
  // message.
  const read = await site.hold(invitationEndpoints.list);
  await question.getByRole('button', { name: '確定' }).click();
  await expect.element(screen.getByText(NO_RESPONSE_WORDS)).toBeVisible();
  await read.release();
  // The new read settles the question: the invitation is gone, and so is the message.
  await expect.element(invited).not.toBeInTheDocument();
  await expect.element(screen.getByText(NO_RESPONSE_WORDS)).not.toBeInTheDocument();
});

test('an applicant is accepted, the second click of a double-click accepts nobody else, and an error is shown', async () => {
  const otherApplicant = { projectId: PROJECT, personId: 'phone', createdAt: '' };
  const { screen, site, row, subTab } = await openTab({
    async prepare({ tables }) {
      // U+202E reverses the direction of the text after it. The list must spell it out, which is
      // why the row is found by "[U+202E]" below.
      await tables.people.patch('phone', { name: '吳\u202E穎思' });
      await tables.joinRequests.add(otherApplicant);
    },
  });
  await subTab('申請中').click();
  const [first, next] = [row('電子郵件未驗證的人'), row('吳[U+202E]穎思')];
  const below = next.getByRole('button', { name: '同意' });
  await expect.element(below).toBeVisible();
  // Records when the button first came under the pointer. The listener is added before the first
  // click, because the row moves up as soon as the one above it disappears.
  let cameAt = 0;
  (await below.findElement()).addEventListener('pointerover', ({ timeStamp }) => (cameAt = timeStamp), {
    once: true,
  });
  await first.getByRole('button', { name: '同意' }).click();
  await expect.element(first).not.toBeInTheDocument();
  // The next row has come under the resting pointer, where the second click follows.
  await expect.poll(() => cameAt).toBeGreaterThan(0);
  // Waits for what is left of 100 ms since the button arrived. With `cameAt` at 5000 and the clock
  // at 5040, that is 60 ms. The time of a new event is read from the same clock as `cameAt`.
  await clickHere(below, [cameAt + 100 - new Event('now').timeStamp]);
  // The early click was ignored, so this applicant is still waiting.
  await expect.element(below).toBeEnabled();

  const path = joinRequestEndpoints.approve.path;
  // Only the next approval fails. The click after it succeeds and empties the list.
  await site.disturb({ method: 'POST', path, answer: { status: 500 }, times: 1 });
  await below.click();
  await expect.element(screen.getByText('同意失敗')).toBeVisible();
  await below.click();
  await expect.element(screen.getByText('目前沒有加入申請')).toBeVisible();
  // One request for the first applicant and two for the second, of which one failed. The ignored
  // click would have made a fourth.
  await expect.poll(() => site.askedFor(joinRequestEndpoints.approve)).toHaveLength(3);
  await subTab('成員').click();
  // The locator searches by name in any row, so it now finds the accepted person among the
  // members.
  await expect.element(first).toBeVisible();
});
