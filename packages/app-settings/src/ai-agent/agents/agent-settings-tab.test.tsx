/*
 * Drives the settings app in a real browser through the life of an AI agent: creating, editing,
 * saving, copying, restoring, deleting and handing it over. A test opens a path with `openTab`,
 * acts through the small locator helpers, and compares the screen with the path, the stored rows
 * and the requests that the site received. Overlaps are staged with `site.hold`: set the hold,
 * start the action, await `arrived()`, do something else, then `release()`, so the outcome does
 * not depend on timing. Failures come from `site.disturb`, and edits by other people are written
 * straight into `site.tables`.
 */
import { agentChoiceEndpoints } from '@velmora/core/ai-agent/settings/agents/agent-choice-requests';
import { agentEndpoints } from '@velmora/core/ai-agent/settings/agents/agent-requests';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { comeBackToWindow } from '@velmora/test-kit/come-back-to-window';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { clickAgain } from '@velmora/test-kit/mouse';
import { SEEDED_CUSTOM_AGENTS } from '@velmora/test-kit/site/custom-agents';
import { expect, test } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import SettingsApp from '../../settings-app';
import { SEEDED_PROJECTS } from '../../../../../practice-site/src/features/people/seeded-projects';

/**
 * The same endpoint objects identify requests for `hold` and `askedFor` and supply the paths for
 * `disturb`, so the tests need no addresses of their own.
 */
const { list, read, create, update, duplicate, remove } = agentEndpoints;
const { quotes, weekly, reports } = SEEDED_CUSTOM_AGENTS;

/**
 * `at(quotes)` gives `/settings/agent/<id>/basic`; the last segment is the open tab, which is why
 * path checks also prove which tab is showing.
 */
const at = (id: string, pane = 'basic') => `/settings/agent/${id}/${pane}`;
/**
 * The options are spread last, so a test that passes `seed` replaces the whole list of seeds
 * instead of adding to it.
 */
const openTab = (path: string, options: Partial<OpenAppOptions> = {}) =>
  openApp({ app: SettingsApp, at: path, seed: ['settings', 'custom-agents'], ...options });

/**
 * Names match in part unless `exact` is set. Without it, `button('複製')` would also find 複製中… and
 * the checks on the busy label would prove nothing.
 */
const box = (name: string) => screen.getByRole('textbox', { name, exact: true });
const button = (name: string) => screen.getByRole('button', { name, exact: true });
const pane = (name: string) => screen.getByRole('tab', { name });
/**
 * The text filter matches any part of a row, so 估價助理 also finds 估價助理（複本）. A later test counts on
 * this to see two rows.
 */
const row = (name: string) => screen.getByTestId('agent-row').filter({ hasText: name });
const card = (name: string) => screen.getByTestId('new-agent-template-box').filter({ hasText: name });
const unsaved = () => screen.getByTestId('agent-unsaved');
/**
 * A locator is looked up anew at each use. `query()` looks once, without retrying, so a check for
 * null belongs after an awaited expectation that shows the form has settled.
 */
const fieldError = () => screen.getByTestId('agent-field-error');
const errorLine = () => screen.getByTestId('agent-form-error');

test('a blank agent can be created, filled in and saved; text typed during the save is kept', async () => {
  const { site, path } = await openTab('/settings/agent');
  await screen.getByTestId('create-agent').click();
  // The spaces around the name must be gone in the stored row, which is compared with the bare
  // 工地助理 below.
  await box('名稱').fill(' 工地助理 ');
  await screen.getByTestId('permission-place-pick').click();
  await screen.getByRole('option', { name: '中庭改造' }).click();
  await expectAccessible();
  await button('建立').click();
  await expect.element(row('工地助理')).toHaveAttribute('aria-current', 'true');
  // Splitting `/settings/agent/<id>/basic` gives an empty string, `settings`, `agent`, the id and
  // `basic`, so the id is at index 3.
  const id = path().split('/')[3]!;

  await pane('權限').click();
  // Sharing as a template makes 指示 required, and this agent has none yet. The missing field is on
  // another tab than the switch.
  await screen.getByTestId('agent-shared-as-template').click();
  await button('儲存').click();
  await expect.element(fieldError()).toHaveTextContent('請填寫指示。');
  // The save was stopped before a request went out, and the person was taken from 權限 back to the
  // tab with the empty field.
  expect([path(), await site.askedFor(update)]).toEqual([at(id), []]);
  await expectAccessible();

  await box('指示').fill('回答工地的問題。');
  // Filling the third box with padded text shows two things after the save: the spaces are
  // trimmed, and the empty boxes before it close up, so the text moves to 範例提問 1.
  await box('範例提問 3').fill(' 今天做什麼？ ');
  await button('允許對話').click();
  const held = await site.hold(update);
  await button('儲存').click();
  await held.arrived();
  // Typed after the request has left, so this text is not part of the save. The stored description
  // stays empty while the form keeps the text and still counts as unsaved.
  await box('一句話介紹').fill('還在打字');
  await held.release();
  await expect.element(box('範例提問 1')).toHaveValue('今天做什麼？');
  await expect.element(box('一句話介紹')).toHaveValue('還在打字');
  await expect.element(unsaved()).toBeVisible();
  expect(fieldError().query()).toBeNull();
  expect(await site.tables.customAgents.get(id)).toMatchObject({
    projectId: SEEDED_PROJECTS.atrium,
    fields: { name: '工地助理', description: '', allows_conversation: true },
  });
  await pane('權限').click();
  await expect.element(screen.getByTestId('template-numbers')).toBeVisible();
});

test('the 指示 of a new agent do not count as missing if somebody else has filled them in meanwhile', async () => {
  // `prepare` empties 指示 before the form reads the agent, so the form starts from a row in which
  // the field is missing.
  const { site } = await openTab(at(quotes, 'permission'), {
    async prepare({ tables }) {
      const { fields } = (await tables.customAgents.get(quotes))!;
      await tables.customAgents.patch(quotes, { fields: { ...fields, instructions: '' } });
    },
  });
  await expect.element(screen.getByTestId('agent-shared-as-template')).toBeVisible();
  const { fields } = (await site.tables.customAgents.get(quotes))!;
  // The row changes behind the open form, which still shows the empty text. A refusal that relied
  // on the form's old copy alone would fail this test.
  await site.tables.customAgents.patch(quotes, { fields: { ...fields, instructions: '在別處填的。' } });
  await screen.getByTestId('agent-shared-as-template').click();
  await button('儲存').click();
  await expect.element(unsaved()).not.toBeInTheDocument();
  expect(fieldError().query()).toBeNull();
  expect(await site.askedFor(update)).toHaveLength(1);
});

test("a failed save keeps the text, and opens the tab with the site's message", async () => {
  const { site, path } = await openTab(at(quotes));
  await box('回覆風格').fill('簡短');
  // 1.5 breaks the rule quoted in the message below: a whole number of at least 1.
  await screen.getByTestId('agent-task-point-budget').fill('1.5');
  await button('儲存').click();
  expect(await site.askedFor(update)).toEqual([]);

  // Saving from another tab must lead back to the field with the mistake and scroll it into view,
  // because a message on a hidden tab would go unnoticed.
  await pane('權限').click();
  await button('儲存').click();
  await expect.element(fieldError()).toHaveTextContent('點數上限要是 1 以上的整數。');
  await expect.element(fieldError()).toBeInViewport();
  await expect.element(box('回覆風格')).toHaveValue('簡短');
  expect([path(), errorLine().query()]).toEqual([at(quotes), null]);

  await pane('權限').click();
  const errors = { 'tools.0.options': ['信箱不能用。'] };
  // `times: 1` limits the failure to a single answer. The next disturbance has no such limit and
  // lasts until `stop()` is called.
  await site.disturb({
    path: `${list.path}/${quotes}`,
    method: 'PATCH',
    answer: { status: 422, body: { errors } },
    times: 1,
  });
  await button('儲存').click();
  await expect.element(errorLine()).toHaveTextContent('信箱不能用。');
  expect(path()).toBe(at(quotes, 'permission'));

  // If the person has gone on to another tab meanwhile, the tab with the message only opens after a press on 查看.
  const stop = await site.disturb({
    path: `${list.path}/${quotes}`,
    method: 'PATCH',
    answer: { status: 422, body: { errors: { instructions: ['指示太長。'] } } },
  });
  const held = await site.hold(update);
  await button('儲存').click();
  await held.arrived();
  await pane('工具').click();
  await held.release();
  await button('查看').click();
  await expect.element(fieldError()).toHaveTextContent('指示太長。');
  // The message belongs to 指示, so 查看 leads to the basic tab, and the button goes away once it has
  // been used.
  expect(path()).toBe(at(quotes));
  await expect.element(button('查看')).not.toBeInTheDocument();

  // The form does not scroll away from a person who is typing.
  await stop();
  // Changing a field here gives the next save something to send, and leaves the person on the tab
  // where they are about to type.
  await screen.getByTestId('agent-task-point-budget').fill('2');
  await site.disturb({
    path: `${list.path}/${quotes}`,
    method: 'PATCH',
    answer: { status: 422, body: { errors } },
  });
  const heldAgain = await site.hold(update);
  await button('儲存').click();
  await heldAgain.arrived();
  await box('範例提問 3').click();
  await userEvent.keyboard('今');
  // The top edge is measured against the viewport before and after the answer. An equal value
  // rules out both scrolling and a message that pushes the box down.
  const placeOfBox = async () => (await box('範例提問 3').findElement()).getBoundingClientRect().top;
  const place = await placeOfBox();
  await heldAgain.release();
  await expect.element(button('查看')).toBeVisible();
  expect(await placeOfBox()).toBe(place);
  // The scroll that was held back while typing happens on request, once the person presses 查看.
  await button('查看').click();
  await expect.element(errorLine()).toBeInViewport();
});

test('a person who was picked but not added is still there after another tab, and 儲存 asks there too', async () => {
  const { site, asked } = await openTab(at(quotes, 'permission'));
  const candidate = screen.getByTestId('permission-manage-candidate');
  await candidate.click();
  await screen.getByRole('option').first().click();
  // The name is read from the box, since the first option depends on the seeded people. The same
  // text is then expected in the question and after the change of tabs.
  const name = ((await candidate.findElement()) as HTMLInputElement).value;
  await pane('基本').click();
  await box('回覆風格').fill('簡短');
  await button('儲存').click();
  await expect.poll(() => asked[0]?.question).toContain(`「${name}」`);
  // Nothing may be sent while the question is open. It stays open through the changes of tab
  // below, and the single request follows the answer.
  expect(await site.askedFor(update)).toEqual([]);
  await pane('權限').click();
  await expect.element(candidate).toHaveValue(name);
  await pane('基本').click();
  asked[0]!.answer(true);
  await expect.poll(() => site.askedFor(update)).toHaveLength(1);
});

test('a template provides the name; the dialog can still be used after an error and after blocking somebody', async () => {
  const { site } = await openTab('/settings/agent');
  // This opens the dialog from the empty panel, while other tests use the button above the list.
  await screen.getByTestId('agent-empty-create').click();
  await card('週報整理員').getByTestId('new-agent-template-card').click();
  await expect.element(box('名稱')).toHaveValue('週報整理員');

  const listing = (await site.tables.templateListings.find({ templateId: reports }))!;
  // The listing is withdrawn after the dialog has shown its card, so the template can still be
  // chosen and the refusal comes from the site on 建立.
  await site.tables.templateListings.patch(listing.id, { isShared: false });
  await button('建立').click();
  await expect.element(screen.getByTestId('new-agent-error')).toHaveTextContent('這個範本已經不再分享。');

  await card('週報整理員').getByRole('button', { name: '更多' }).click();
  await screen.getByRole('menuitem', { name: '封鎖' }).click();
  await screen.getByTestId('template-block-question').getByRole('button', { name: '封鎖' }).click();
  // The blocked template was the chosen one, so the choice must fall back to the blank card
  // instead of pointing at something that can no longer be used.
  await expect.element(screen.getByTestId('new-agent-blank-card')).toHaveAttribute('aria-pressed', 'true');

  await card('選書顧問').getByTestId('new-agent-template-card').click();
  await box('名稱').click();
  // Enter in the name box submits the dialog, just as 建立 does. The name stays 週報整理員 although 選書顧問
  // is now chosen, so a second card does not overwrite a name that is already there, while 指示 come
  // from the new template.
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByTestId('template-source')).toHaveTextContent('選書顧問');
  await expect.element(box('名稱')).toHaveValue('週報整理員');
  await expect.element(box('指示')).toHaveValue('先問讀者最近喜歡哪一本，再推薦三本。');
});

test('what is typed after a double click or a second Enter on 建立 is in the new agent', async () => {
  const { site } = await openTab('/settings/agent');
  await screen.getByTestId('create-agent').click();
  // No box is clicked first, so this also relies on the dialog putting the focus into the name
  // box.
  await userEvent.keyboard('倉庫');
  const held = await site.hold(create);
  await button('建立').click();
  await clickAgain();
  // These keys arrive while the create request is held, before the form of the new agent exists.
  // They must end up in its 一句話介紹, and neither the second click nor Enter may leave a trace in the
  // text.
  await userEvent.keyboard('{Enter}count stock');
  await held.arrived();
  await held.release();
  await expect.element(box('一句話介紹')).toHaveValue('count stock');
});

test('an agent that is created after its dialog was closed is added to the list, and changes nothing else', async () => {
  const { site, path } = await openTab('/settings/agent');
  await screen.getByTestId('create-agent').click();
  await box('名稱').fill('慢慢來');
  const held = await site.hold(create);
  await button('建立').click();
  await held.arrived();
  await expect.element(button('建立中…')).toBeDisabled();
  // Closing the dialog does not call back the request that is under way, so the agent is still
  // created.
  await button('取消').click();
  await screen.getByTestId('create-agent').click();
  await box('名稱').fill('下一個');
  await held.release();
  await expect.element(row('慢慢來')).toBeInTheDocument();
  // A second dialog is open when the first answer arrives. Closing whichever dialog happens to be
  // open would lose 下一個, so the answer has to be matched to the dialog that asked.
  await expect.element(box('名稱')).toHaveValue('下一個');
  expect(path()).toBe('/settings/agent');
});

test('the note after a slow delete does not take what is typed for a new agent', async () => {
  const { site } = await openTab(at(weekly));
  const held = await site.hold(remove);
  await button('刪除 AI Agent').click();
  await screen.getByRole('alertdialog').getByRole('button', { name: '刪除' }).click();
  await held.arrived();
  await screen.getByTestId('create-agent').click();
  await userEvent.keyboard('stock');
  await held.release();
  await expect.element(row('我的週報')).not.toBeInTheDocument();
  // The rest is typed after the row has gone, when the note about the deletion may appear. If that
  // note took the focus, the box would hold just `stock`.
  await userEvent.keyboard(' count');
  await expect.element(screen.getByTestId('new-agent-name')).toHaveValue('stock count');
});

test('a rating does not change the form, and a sync replaces its text after a question', async () => {
  await openTab(at(weekly));
  await box('指示').fill('還沒存');
  await button('好評').click();
  await expect.element(screen.getByTestId('template-source-numbers')).toHaveTextContent('100%');
  // Going to another tab and back checks that both the rating and the unsaved text outlive the
  // change of tabs.
  await pane('權限').click();
  await pane('基本').click();
  await expect.element(button('好評')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(box('指示')).toHaveValue('還沒存');

  await button('同步').click();
  await expect
    .element(screen.getByTestId('template-sync-question'))
    .toHaveTextContent('還沒儲存的改動也會被換掉');
  // After the confirmation, the template's text replaces 還沒存 and the form no longer counts as
  // unsaved.
  await screen.getByTestId('template-sync-confirm').click();
  await expect.element(button('已同步')).toBeDisabled();
  await expect.element(box('指示')).toHaveValue('依「完成、進行中、卡住」三段整理這一週的進度。');
  await expect.element(unsaved()).not.toBeInTheDocument();
});

/**
 * Opens the history and picks its second row, as `nth` counts from 0. Waiting for the content
 * means the record is loaded before a caller presses restore. The history stays open, so callers
 * must close it themselves if they go on elsewhere.
 */
async function pickOldestRecord() {
  await button('版本紀錄').click();
  await screen.getByTestId('history-row').nth(1).click();
  await expect.element(screen.getByTestId('agent-history-content')).toHaveTextContent('（空白）');
}

test('a restore asks before it replaces unsaved text', async () => {
  await openTab(at(quotes));
  await box('名稱').fill('改到一半');
  await pickOldestRecord();
  await expect.element(screen.getByTestId('agent-history-content')).toHaveTextContent('搜尋文檔');
  await button('還原成這個版本').click();
  // This question appears because 改到一半 is unsaved. The next test restores without unsaved text and
  // goes straight on to the read.
  await screen.getByRole('alertdialog').getByRole('button', { name: '還原' }).click();
  await expect.element(screen.getByTestId('agent-instructions')).toHaveValue('你負責整理估價單。');
  await expect.element(screen.getByTestId('agent-name')).toHaveValue('估價助理');
  await expect.element(unsaved()).not.toBeInTheDocument();
});

test('a restored agent that is read after another one was opened does not change that form', async () => {
  const { site } = await openTab(at(quotes));
  await pickOldestRecord();
  // After a restore the agent is read again, and holding that read leaves time to open another
  // agent.
  const held = await site.hold(read);
  await button('還原成這個版本').click();
  await held.arrived();
  await button('關閉').click();
  await row('我的週報').click();
  await expect.element(box('名稱')).toHaveValue('我的週報');
  await box('指示').fill('剛打的字');
  // The changed project makes the late read visible: 估價助理 turns up in the 私人 group. Without that
  // sign, the last check could pass before the answer had been handled.
  await site.tables.customAgents.patch(quotes, { projectId: null });
  await held.release();
  await expect
    .element(screen.getByTestId('agent-group').filter({ hasText: '私人' }))
    .toHaveTextContent('估價助理');
  await expect.element(box('指示')).toHaveValue('剛打的字');
});

test('if a restored agent cannot be read, this is reported', async () => {
  const { site } = await openTab(at(quotes));
  await pickOldestRecord();
  // Set after the history has loaded, and for GET on the agent itself, so the restore goes through
  // and the reading that follows it fails.
  await site.disturb({ path: `${list.path}/${quotes}`, method: 'GET', answer: { status: 500 } });
  await button('還原成這個版本').click();
  await expect.element(screen.getByTestId('agent-history-reload-error')).toBeVisible();
});

test('a viewer may only read and copy; they can delete the copy', async () => {
  const { path } = await openTab(at(quotes, 'permission'), { as: 'wu' });
  // The permission tab is not open to a viewer, so the path is corrected to the basic tab.
  await expect.poll(path).toBe(at(quotes));
  await expect.element(row('估價助理')).toHaveTextContent('唯讀');
  const panel = await screen.getByTestId('settings-list-panel').findElement();
  // Collects the enabled controls of the panel, leaving out the tabs. An input that was left
  // enabled would add an entry of its own and break the comparison.
  const live = [...panel.querySelectorAll(':is(input, textarea, button):enabled:not([role=tab])')];
  expect(live.filter((each) => each.checkVisibility()).map((each) => each.textContent)).toEqual([
    '版本紀錄',
    '複製',
  ]);
  await pickOldestRecord();
  expect(button('還原成這個版本').query()).toBeNull();
  await button('關閉').click();

  await button('複製').click();
  // The copy belongs to the viewer, so the delete button that the original lacked is there.
  await expect.element(box('名稱')).toHaveValue('估價助理（複本）');
  await button('刪除 AI Agent').click();
  await screen.getByRole('alertdialog').getByRole('button', { name: '刪除' }).click();
  await expect.element(screen.getByTestId('agent-deleted-note')).toHaveTextContent(/這個 Agent 已刪除。取消/);
  await button('知道了').click();
  await expect.element(row('複本')).not.toBeInTheDocument();
  expect(path()).toBe('/settings/agent');
});

test('an editor can save, but neither share nor delete', async () => {
  await openTab(at(quotes, 'permission'), { as: 'chen' });
  await expect.element(screen.getByTestId('permission-owner')).toHaveTextContent('林怡君');
  // Sharing is shown but disabled, while the delete button below is absent altogether.
  await expect.element(screen.getByTestId('agent-shared-as-template')).toBeDisabled();
  await pane('基本').click();
  await box('名稱').fill('報價助理');
  expect(button('刪除 AI Agent').query()).toBeNull();
  await button('儲存').click();
  await expect.element(row('報價助理')).toBeVisible();
  await expect.element(unsaved()).not.toBeInTheDocument();
});

test('a list that could not be read is read again on the next visit, and a person without the permission cannot create an agent', async () => {
  // Starting on another tab lets the failure be set up before the agent list is read for the first
  // time.
  const { site, router } = await openTab('/settings/memory');
  await site.disturb({ path: list.path, times: 1, answer: { status: 500 } });
  await router.navigate('/settings/agent');
  await expect.element(screen.getByTestId('agent-load-error')).toHaveTextContent('載入 Agent 失敗');

  await button('記憶').click();
  // Waiting for the other tab makes sure the agent tab was really left, so the next navigation
  // counts as a new visit.
  await expect.element(box('新增記憶')).toBeVisible();
  // With `can_manage` false the create button must go. The answer has no `projects` either, and
  // the tab has to cope with that.
  await site.disturb({ path: list.path, answer: { status: 200, body: { data: [], can_manage: false } } });
  await router.navigate('/settings/agent');
  await expect.element(screen.getByTestId('agent-group')).toHaveTextContent('私人');
  await expect.element(screen.getByText('從左側選一個 Agent 查看設定')).toBeVisible();
  expect(button('新增 Agent').query()).toBeNull();
});

test('a later visit shows the stored list at once, and then the changes from elsewhere', async () => {
  const { site, router } = await openTab(at(quotes));
  // The list has to be read and stored once before the tab is left, or the later visit would have
  // nothing to show at once.
  await expect.element(box('名稱')).toHaveValue('估價助理');
  await button('記憶').click();
  await expect.element(box('新增記憶')).toBeVisible();
  const { fields } = (await site.tables.customAgents.get(quotes))!;
  await site.tables.customAgents.patch(quotes, { fields: { ...fields, instructions: '在別處改的。' } });

  const held = await site.hold(list);
  await router.navigate(at(quotes));
  await held.arrived();
  await expect.element(row('估價助理')).toBeVisible();
  // The edit is made on the stored copy, before the fresh list arrives. The two are then merged by
  // field: 名稱 keeps the typed text, and the untouched 指示 take the change from elsewhere.
  await box('名稱').fill('估價員');
  await held.release();
  await expect.element(box('指示')).toHaveValue('在別處改的。');
  await expect.element(box('名稱')).toHaveValue('估價員');
});

test('after a save and a copy, a person who has gone on meanwhile stays on their tab', async () => {
  const { site, path, asked } = await openTab(at(quotes));
  // Clicks and presses keys instead of using `fill`, so the focus is in the box as it would be for
  // a person who is typing.
  const typing = async (words: string) => {
    await box('回覆風格').click();
    await userEvent.keyboard(words);
  };
  await typing('簡短');
  const saving = await site.hold(update);
  await button('儲存').click();
  await saving.arrived();
  // The person leaves the tab while the save is under way. Its success must not bring them back to
  // the basic tab.
  await pane('權限').click();
  await saving.release();
  await expect.element(unsaved()).not.toBeInTheDocument();
  expect(path()).toBe(at(quotes, 'permission'));

  await pane('基本').click();
  const copying = await site.hold(duplicate);
  await button('複製').click();
  await copying.arrived();
  await typing('一點');
  await copying.release();
  await expect.element(screen.getByText('已建立複本')).toBeVisible();
  // Someone who typed during the copying stays with the original, and is not asked about unsaved
  // text, since nothing is about to leave the form.
  expect([path(), asked]).toEqual([at(quotes), []]);
  await expect.element(row('估價助理')).toHaveLength(2);
});

test('a failed copy is reported above the tabs of its agent, or in a toast if another one is open', async () => {
  const { site } = await openTab(at(quotes));
  await site.disturb({ path: duplicate.path, times: 1, answer: { status: 500, body: {} } });
  await button('複製').click();
  await expect.element(errorLine()).toHaveTextContent('複製失敗');

  // Held as a request, before the site acts on it. The agent can therefore be removed meanwhile,
  // which makes the copy fail once the hold is released.
  const held = await site.hold(duplicate, { at: 'request' });
  await button('複製').click();
  await held.arrived();
  await expect.element(button('複製中…')).toBeDisabled();
  await row('我的週報').click();
  await expect.element(box('名稱')).toHaveValue('我的週報');
  // Otherwise, a person who comes back to the first agent could copy it twice.
  await expect.element(button('複製中…')).toBeDisabled();
  await site.tables.customAgents.remove(quotes);
  await held.release();
  // The first agent is no longer open, so the message has to carry its name, and the error line of
  // the open agent stays empty.
  await expect.element(screen.getByText('「估價助理」複製失敗').first()).toBeVisible();
  expect(errorLine().query()).toBeNull();

  // The site creates this copy, but its response is lost.
  await site.disturb({ path: duplicate.path, times: 1, loseResponse: true });
  await button('複製').click();
  // The copy has to be found and opened even though no answer announced it.
  await expect.element(box('名稱')).toHaveValue('我的週報（複本）');
});

test('a template can be reported from the dialog, which keeps its name and its choice', async () => {
  await openTab('/settings/agent');
  await screen.getByTestId('create-agent').click();
  await box('名稱').fill('還在想');
  await card('週報整理員').getByRole('button', { name: '更多' }).click();
  await screen.getByRole('menuitem', { name: '檢舉' }).click();
  await screen.getByRole('radio').first().click();
  await button('送出檢舉').click();
  await expect.element(screen.getByRole('dialog', { name: '檢舉範本' })).toHaveTextContent('24 小時內處理');
  // Escape may close just the report on top. The dialog beneath it keeps the typed name and the
  // blank card.
  await userEvent.keyboard('{Escape}');
  await expect.element(box('名稱')).toHaveValue('還在想');
  await expect.element(screen.getByTestId('new-agent-blank-card')).toHaveAttribute('aria-pressed', 'true');
});

test('moving an agent to another place asks first and saves the edits of all tabs; an agent that is given to somebody else closes if the person loses access', async () => {
  const { site, path, asked } = await openTab(at(quotes));
  // These edits are on the basic tab and the new place is chosen on 權限, so one save has to carry
  // both.
  await box('回覆風格').fill('簡短');
  await box('範例提問 1').fill('我的提問');
  await pane('權限').click();
  await screen.getByTestId('permission-place-pick').click();
  await screen.getByRole('option', { name: '私人' }).click();
  await button('儲存').click();
  await expect.element(button('變更')).toBeVisible();
  const { fields } = (await site.tables.customAgents.get(quotes))!;
  const byColleague = { description: '同事改的', starter_prompts: ['', '同事的提問'] };
  await site.tables.customAgents.patch(quotes, { fields: { ...fields, ...byColleague } });
  // Coming back to the window makes the app look at the agents again. The wait for the colleague's
  // text ensures that the merge has happened before 變更 is pressed.
  comeBackToWindow();
  await expect.element(row('估價助理')).toHaveTextContent('同事改的');
  await button('變更').click();
  await expect
    .element(screen.getByTestId('agent-group').filter({ hasText: '私人' }))
    .toHaveTextContent('估價助理');
  await expect.element(unsaved()).not.toBeInTheDocument();
  // The example prompts are merged by position: 我的提問 in the first place and 同事的提問 in the second
  // both survive, although two people changed the same list.
  expect(await site.tables.customAgents.get(quotes)).toMatchObject({
    projectId: null,
    fields: { response_style: '簡短', starter_prompts: ['我的提問', '同事的提問'] },
  });

  await pane('權限').click();
  await screen.getByTestId('permission-owner-pick').fill('wu@velmora.example');
  await screen.getByRole('option', { name: '吳思穎' }).click();
  await button('儲存').click();
  // The agent is private by now, so giving it to another owner ends this person's access. The form
  // must close instead of showing an agent they can no longer read.
  await expect.poll(path).toBe('/settings/agent');
  await expect.element(row('我的週報')).toBeVisible();
  await expect.element(row('估價助理')).not.toBeInTheDocument();
  expect(asked).toEqual([]);
});

test('a failed read of the workflow tools is reported, and not shown as still loading', async () => {
  const { site, router } = await openTab('/settings/memory');
  const { fields } = (await site.tables.customAgents.get(quotes))!;
  // The agent needs a workflow tool among its choices so that its tool tab depends on the list
  // that fails below.
  await site.tables.customAgents.patch(quotes, {
    fields: { ...fields, tools: [{ source: 'workflow', server: null, name: '1:2' }] },
  });
  await site.disturb({ path: agentChoiceEndpoints.workflowTools.path, answer: { status: 500 } });
  await router.navigate(at(quotes, 'tool'));
  await expect.element(screen.getByRole('alert')).toHaveTextContent('工作流清單載入失敗');
  // A failed read must also end the loading text, or the person would wait for something that is
  // not coming.
  await expect.element(screen.getByText('正在讀取中')).not.toBeInTheDocument();
});
