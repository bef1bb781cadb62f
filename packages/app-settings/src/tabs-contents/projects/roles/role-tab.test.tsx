/*
 * Browser tests that open the settings app on the roles tab of a seeded project and use it as a
 * person would, by typing, clicking and changing tabs. The helper gives the page, the practice
 * site and a locator for cards, which finds a card by the name it shows at that moment. Several
 * tests hold a request at the site, act while it is unanswered and then release it. The results
 * are checked both on the screen and in the site's stored roles.
 */
import { roleEndpoints } from '@velmora/core/settings/project/roles/role-requests';
import { projectDetailPath } from '@velmora/core/settings/settings-tabs';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { passTime, stopTime } from '@velmora/test-kit/pass-time';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { MARKET } from '../../../../../../practice-site/src/features/projects/seed';
import SettingsApp from '../../../settings-app';

/**
 * Without an argument the person is 'lin', who may manage the roles of this project. A test of
 * someone else's rights passes another name.
 */
async function openTab(as = 'lin') {
  const at = projectDetailPath(MARKET.project, 'roles');
  const { screen, site, asked } = await openApp({ app: SettingsApp, at, as, seed: ['projects'] });
  const card = (name: string | RegExp) => screen.getByRole('region', { name });
  return { screen, site, asked, card, add: screen.getByRole('button', { name: '新增角色' }) };
}

test('if a name is changed while its role is being created, the input keeps the focus and the selected values stay', async () => {
  const { screen, site, card, add } = await openTab();
  await add.click();
  await expect.element(add).toBeDisabled();
  const name = screen.getByRole('textbox', { name: '角色名稱' });
  await expect.element(name).toHaveFocus();
  // The request must be held before the typing starts, or the create could be answered before the
  // test changes the name again.
  const create = await site.hold(roleEndpoints.create);
  await userEvent.keyboard('客服');
  await passTime(600);
  await create.arrived();
  await expect.element(screen.getByText('儲存中…')).toBeVisible();
  // The create was sent with 客服, and the name becomes 客服主 before the answer is there. The answer
  // must not put 客服 back into the input.
  await userEvent.keyboard('主');
  await create.release();
  await expect.element(add).toBeEnabled();
  // The 600 ms pass in the middle of a composition. A save at that point would send the unfinished
  // ㄍㄨㄢˇ, which the last check of this test rules out.
  await compose('ㄍㄨㄢˇ');
  await passTime(600);
  await endComposing('管');
  await expect.element(name).toHaveFocus();
  for (const label of ['管理成員', '設定 AI Agent', '管理自動化設定'])
    await screen.getByRole('checkbox', { name: label }).click();
  await expect.element(card('客服主管')).toHaveTextContent('0 人 · 3/4 項權限');
  await expectAccessible(screen.getByRole('tabpanel'));
  await passTime(600);
  await expect
    .poll(async () => (await site.tables.projectRoles.find({ name: '客服主管' }))?.capabilities)
    .toEqual(['members', 'ai_agent', 'automation']);
  // The name that was finished later and the three permissions must reach the site as changes of
  // the same role. A second create would leave two roles.
  await expect.poll(() => site.askedFor(roleEndpoints.create)).toHaveLength(1);
  expect(JSON.stringify(await site.askedFor(roleEndpoints.change))).not.toContain('ㄍ');
});

test('a refused name is reported and kept, and a delete first says what it takes away', async () => {
  const { screen, card, add } = await openTab();
  await card('現場人員').getByRole('button').click();
  await card('現場人員').getByRole('textbox').fill('企劃');
  await passTime(600);
  await expect.element(screen.getByRole('alert')).toHaveTextContent('已經有同名的角色。');
  await expect.element(screen.getByText('沒有存成功，改一下再試。')).toBeVisible();

  // Two cards are now called 企劃: the real one and, last in the list, the refused one, which keeps
  // its typed text. The question still uses the stored name 現場人員, because that is the role that
  // would be deleted.
  await card('企劃').last().getByRole('button', { name: '刪除角色' }).click();
  const question = screen.getByRole('alertdialog', { name: '要刪除「現場人員」嗎？' });
  await expect.element(question).toHaveTextContent('沒有人持有這個角色，可以安心刪除。');
  await question.getByRole('button', { name: '取消' }).click();

  await card('企劃').first().getByRole('button').click();
  await card('企劃').first().getByRole('button', { name: '刪除角色' }).click();
  const costly = screen.getByRole('alertdialog', { name: '要刪除「企劃」嗎？' });
  // The pattern also fixes the order: the number of holders, then 攤位安排, then the warning that it
  // cannot be undone.
  await expect.element(costly).toHaveTextContent(/1 位成員持有這個角色.*攤位安排.*不能復原/);
  await expectAccessible(costly);
  await costly.getByRole('button', { name: '確定刪除' }).click();
  await expect.element(add).toHaveFocus();
  // nth counts from zero, so this expects that no second 企劃 is left. The one that remains is the
  // refused card with its unsaved text.
  await expect.element(card('企劃').nth(1)).not.toBeInTheDocument();
});

test('a name is saved even if the window closes or the tab is left before the pause after typing ends', async () => {
  const { screen, site, asked, card } = await openTab();
  // dispatchEvent returns false if a listener prevented the default of a cancelable event, and
  // this is how a page asks the browser for a question. The negation makes true mean that the page
  // would ask.
  const asksBeforeClosing = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  const stored = (name: string) => site.tables.projectRoles.find({ name });
  // While time stands still, the pause after typing cannot end. The save that is expected below
  // must therefore come from the attempt to close the window.
  stopTime();
  await card('現場人員').getByRole('button').click();
  await card('現場人員').getByRole('textbox').fill('夜班人員');
  expect(asksBeforeClosing()).toBe(true);
  await expect.poll(() => stored('夜班人員')).toBeDefined();
  await expect.poll(asksBeforeClosing).toBe(false);

  // Leaving the tab saves at once, and the site refuses because 企劃 is taken. The card is gone by
  // then, so the message has to name the role itself.
  await card('夜班人員').getByRole('textbox').fill('企劃');
  await screen.getByRole('button', { name: '變數' }).click();
  await expect.element(screen.getByText('「企劃」：已經有同名的角色。')).toBeVisible();
  // Nobody was asked a question on leaving, and the refused name no longer holds the window back.
  expect([asked, asksBeforeClosing()]).toEqual([[], false]);
});

test('a role that is opened again during a slow save shows the typed name and keeps what is added to it', async () => {
  const { screen, site, card } = await openTab();
  const role = await site.tables.projectRoles.find({ name: '現場人員' });
  // A locator searches again at each use, so this one also finds the new input after the tab was
  // left and opened again.
  const name = screen.getByRole('textbox', { name: '角色名稱' });
  stopTime();
  await card('現場人員').getByRole('button').click();
  await name.click();
  const save = await site.hold(roleEndpoints.change);
  // The held save carries 現場人員甲. 乙 is typed while it waits, so the reopened tab must show 現場人員甲乙,
  // and neither the stored name nor the one that is being sent.
  await userEvent.keyboard('{End}甲');
  await passTime(600);
  await save.arrived();
  await userEvent.keyboard('乙');
  await screen.getByRole('tab', { name: '成員' }).click();
  await screen.getByRole('tab', { name: '角色' }).click();
  await expect.element(name).toHaveValue('現場人員甲乙');
  await name.click();
  await userEvent.keyboard('{End}丙');
  // The answer to the older save arrives after 丙 was typed and must not overwrite it.
  await save.release();
  await passTime(600);
  await expect
    .poll(async () => (await site.tables.projectRoles.find({ id: role!.id }))?.name)
    .toBe('現場人員甲乙丙');
  await expect.element(name).toHaveValue('現場人員甲乙丙');
});

test('the permissions of a new role without a name are not lost without a question', async () => {
  const { screen, asked, add } = await openTab();
  await add.click();
  await screen.getByRole('checkbox', { name: '管理成員' }).click();
  await screen.getByRole('button', { name: '變數' }).click();
  await expect.poll(() => asked).toHaveLength(1);
  // Answering false means staying, so the tab and its ticked box must still be there.
  asked.pop()!.answer(false);
  await expect.element(screen.getByRole('checkbox', { name: '管理成員' })).toBeChecked();
});

test('a member who does not own the project can see the roles and change nothing', async () => {
  const { screen, card, add } = await openTab('chen');
  await card('擁有者').getByRole('button').click();
  await expect.element(card('擁有者')).toHaveTextContent('內建1 人 · 4/4 項權限');
  await expect.element(screen.getByRole('textbox')).not.toBeInTheDocument();
  await card('企劃').getByRole('button').click();
  // A role such as 企劃 shows its name in a disabled input, whereas the built-in 擁有者 has no input at
  // all.
  await expect.element(screen.getByRole('textbox')).toBeDisabled();
  for (const box of screen.getByRole('checkbox').all()) await expect.element(box).toBeDisabled();
  await expect.element(add).not.toBeInTheDocument();
  await expect.element(screen.getByRole('button', { name: '刪除角色' })).not.toBeInTheDocument();
});
