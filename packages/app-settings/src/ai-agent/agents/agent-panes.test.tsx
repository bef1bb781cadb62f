/*
 * Runs the tabs of the agent form in a browser against a seeded practice site. `openAgent` stops
 * at the list, so a test can change tables, hold a request or make it fail before `showPane` opens
 * the form. Results are checked on the page and in the stored fields that `saved` returns. `save`
 * waits for the unsaved mark to go, and the table should be read only after that.
 */
import { agentChoiceEndpoints } from '@velmora/core/ai-agent/settings/agents/agent-choice-requests';
import { SEND_EMAIL_TOOL } from '@velmora/core/ai-agent/settings/tools/enabled-tool-cards';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { comeBackToWindow } from '@velmora/test-kit/come-back-to-window';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { SEEDED_SKILLS } from '@velmora/test-kit/site/agent-skills';
import { SEEDED_CUSTOM_AGENTS } from '@velmora/test-kit/site/custom-agents';
import { SEEDED_PAGES } from '@velmora/test-kit/site/document';
import { expect, test } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import SettingsApp from '../../settings-app';
import { SEEDED_PROJECTS } from '../../../../../practice-site/src/features/people/seeded-projects';

/**
 * The id of the one seeded agent that these tests edit, used both in the address and as the key of
 * its table row.
 */
const { quotes } = SEEDED_CUSTOM_AGENTS;

/** Opens the list first, so that a test can prepare the site before the form reads its data. */
async function openAgent(options: Partial<OpenAppOptions> = {}) {
  // A test's own options are spread last, so they win over these defaults.
  const opened = await openApp({
    app: SettingsApp,
    at: '/settings/agent',
    seed: ['settings', 'custom-agents', 'agent-skills', 'document'],
    ...options,
  });
  // Reads the table again on each call, so an earlier result can be compared with what is stored
  // now.
  const saved = async () => (await opened.site.tables.customAgents.get(quotes))!.fields;
  async function showPane(name: string) {
    // Opens the form at its basic tab and then presses the wanted one, as a person would.
    await opened.router.navigate(`/settings/agent/${quotes}/basic`);
    await pane(name).click();
  }
  return { ...opened, saved, showPane };
}

/**
 * Not exact, because a tab also shows its count: 工具 must still be found when it says 2.
 */
const pane = (name: string) => screen.getByRole('tab', { name });
/**
 * Exact, because a page's title is a button by itself and also part of the name of the button that
 * removes the page.
 */
const button = (name: string) => screen.getByRole('button', { name, exact: true });
const select = (name: string) => screen.getByRole('combobox', { name, exact: true });
const unsaved = () => screen.getByTestId('agent-unsaved');

async function choose(name: string, option: string) {
  await select(name).click();
  await screen.getByRole('option', { name: option }).click();
}

async function save() {
  await button('儲存').click();
  // The mark goes once the save is done. Reading the table earlier could still give the old
  // fields.
  await expect.element(unsaved()).not.toBeInTheDocument();
}

test('a key and a model are saved together, and choosing points removes the key', async () => {
  const { showPane, saved } = await openAgent();
  await showPane('模型');
  await expect.element(select('Gemini 金鑰')).toHaveTextContent('Velmora 點數');
  await expectAccessible();
  // Kept for the comparison after the save, which shows that the checkbox reached the stored
  // models.
  const { models } = await saved();
  const last = screen.getByRole('checkbox').last();
  await last.click();
  await expect.element(unsaved()).toBeVisible();
  // A second click restores the saved choice, so the mark must go again: the draft is compared
  // with the saved row, not merely marked as touched.
  await last.click();
  await expect.element(unsaved()).not.toBeInTheDocument();

  // The third click leaves a real change, which is then saved together with the key.
  await last.click();
  await choose('Gemini 金鑰', '中庭改造的金鑰');
  await save();
  expect((await saved()).gemini_credential_id).toBe('atrium-model-key');
  expect((await saved()).models).not.toEqual(models);

  await pane('模型').click();
  await choose('Gemini 金鑰', 'Velmora 點數');
  await save();
  // Paying with points is stored as the absence of a key.
  expect((await saved()).gemini_credential_id).toBeNull();
});

test('pages that a colleague has added are in 知識 once the person comes back, and while they are read it does not say that there are none', async () => {
  const { site, showPane } = await openAgent();
  await showPane('知識');
  const none = screen.getByTestId('knowledge-empty');
  await expect.element(none).toHaveTextContent('還沒有任何知識文檔');
  const { fields } = (await site.tables.customAgents.get(quotes))!;
  // Changes the table directly, as a colleague's save would. The other fields are spread in so
  // that only the knowledge differs.
  await site.tables.customAgents.patch(quotes, { fields: { ...fields, knowledge: [SEEDED_PAGES.meeting] } });
  // Holds the answer to catch the moment when the agent already lists the page but its title has
  // not been read.
  const held = await site.hold(agentChoiceEndpoints.knowledge);
  comeBackToWindow();
  await held.arrived();
  // The count comes from the agent's own list, so it is 1 while the titles are still held.
  await expect.element(pane('知識')).toHaveTextContent('1');
  await expect.element(none).not.toBeInTheDocument();
  await held.release();
  await expect.element(screen.getByTestId('knowledge-title')).toHaveTextContent('工地會議紀錄');
});

// Without a list of keys, nobody can tell whether the saved key still exists, so 500 and 403 keep
// the neutral words; only the 500 adds an error line. A 200 without the key does settle it, and
// the person is asked to choose again.
test.each([
  { status: 500, shown: '已選一把金鑰', errorLines: 1 },
  { status: 403, shown: '已選一把金鑰', errorLines: 0 },
  { status: 200, shown: '找不到這把金鑰，請重新選', errorLines: 0 },
])(
  'a saved key is shown as $shown if the request for the keys returns $status without it',
  async ({ status, shown, errorLines }) => {
    // The key is part of the stored agent from the start, so the form opens with it and not with
    // an edit.
    const { site, showPane } = await openAgent({
      async prepare({ tables }) {
        const { fields } = (await tables.customAgents.get(quotes))!;
        await tables.customAgents.patch(quotes, {
          fields: { ...fields, gemini_credential_id: 'atrium-model-key' },
        });
      },
    });
    await site.disturb({ path: agentChoiceEndpoints.modelKeys.path, answer: { status, body: {} } });
    await showPane('模型');
    await expect.element(select('Gemini 金鑰')).toHaveTextContent(shown);
    await expect.element(screen.getByTestId('model-key-picker-error')).toHaveLength(errorLines);
  },
);

test('a tool can be moved between the two lists, and the mailbox and the account can be saved and cleared', async () => {
  const { site, showPane, saved } = await openAgent();
  // Gives undefined while the tool is not among the stored ones, which the test uses to show that
  // nothing was saved yet.
  const mailTool = async () => (await saved()).tools.find(({ name }) => name === SEND_EMAIL_TOOL);
  const held = await site.hold(agentChoiceEndpoints.tools);
  await showPane('工具');
  await expect.element(screen.getByText('正在讀取中').first()).toBeVisible();
  await held.release();
  await screen.getByRole('searchbox').fill('SEND_');
  await expect.element(screen.getByTestId('tool-add')).toHaveLength(1);
  await button('加入寄送電子郵件').click();
  // The search still holds SEND_ and its only match has moved to the other list, so no result is
  // left. The focus must stay in the box for the next search.
  await expect.element(screen.getByText('找不到符合的工具。')).toBeVisible();
  await expect.element(screen.getByRole('searchbox')).toHaveFocus();
  await expect.element(screen.getByText('還沒有選寄件信箱')).toBeVisible();
  await expect.element(pane('工具')).toHaveTextContent('2');
  await expectAccessible();

  await screen.getByRole('searchbox').click();
  // Enter in the search box must not submit the form; the check for an undefined mail tool further
  // down would catch such a save.
  await userEvent.keyboard('{Enter}');
  await choose('寄件信箱', '工地信箱');
  await choose('GitHub', 'atrium-bot');
  await button('拿掉搜尋文檔').click();
  // The pressed button disappears with its row, so the focus has to move on to a remaining one
  // instead of being lost.
  await expect.element(button('拿掉寄送電子郵件')).toHaveFocus();
  expect(await mailTool()).toBeUndefined();
  await save();
  // An array must match in length here too, so this also proves that the removed search tool is
  // gone.
  expect(await saved()).toMatchObject({
    tools: [{ options: { credential_id: 'atrium-mail' } }],
    tool_accounts: { github: 'atrium-github' },
  });

  await pane('工具').click();
  // Looked up inside the mailbox's slot, so that no other clear button can be pressed by mistake.
  await screen.getByTestId('mail-credential-slot').getByRole('button', { name: '清除' }).click();
  // Another window adds a tool before this one saves.
  const fields = await saved();
  const added = { source: 'workflow', server: null, name: '1:2' };
  await site.tables.customAgents.patch(quotes, { fields: { ...fields, tools: [...fields.tools, added] } });
  await save();
  // Clearing removes `credential_id` altogether instead of storing null.
  expect((await mailTool())?.options).toEqual({});
  // The form never saw this tool. It survives only if the save applies its own change to the
  // stored list; writing the draft's list as a whole would drop it.
  expect((await saved()).tools).toContainEqual(added);
  // The mail tool and the one from the other window make two.
  await expect.element(pane('工具')).toHaveTextContent('2');
});

test('of two skills with the same key only one can be picked, and a deleted skill can still be removed', async () => {
  const { site, showPane, saved, router } = await openAgent();
  const { quote, privateQuote } = SEEDED_SKILLS;
  const skill = (name: string) => screen.getByRole('checkbox', { name });
  // The second skill with the same key is moved to the agent's project and gets the same permissions as the first, so
  // that the agent may use both.
  await site.tables.agentSkills.patch(privateQuote, { projectId: SEEDED_PROJECTS.atrium });
  const { grants } = (await site.tables.grantLists.get(`skill:${quote}`))!;
  await site.tables.grantLists.patch(`skill:${privateQuote}`, { grants });

  await showPane('技能');
  await skill('估價單').click();
  // Both skills answer to /quote, so ticking one blocks the other.
  await expect.element(skill('粗估')).toBeDisabled();
  await expect.element(screen.getByText('已經勾了另一個「/quote」')).toBeVisible();
  await expectAccessible();
  await save();
  expect((await saved()).skills).toEqual([quote]);

  // Deleted while the agent still has it among its saved skills.
  await site.tables.agentSkills.patch(quote, { trashed: true });
  await router.navigate('/settings/agent');
  // Waits until the old form is gone; otherwise `showPane` could press a tab that was drawn before
  // the deletion.
  await expect.element(pane('技能')).not.toBeInTheDocument();
  await showPane('技能');
  await expect.element(screen.getByText('這個技能已經刪除，目前不會生效。')).toBeVisible();
  // The deleted skill no longer reserves the key, so the other one can be ticked even before the
  // deleted one is removed.
  await skill('粗估').click();
  await skill('估價單').click();
  await save();
  expect((await saved()).skills).toEqual([privateQuote]);
});

test('added pages are kept when the tab changes, can be sorted by dragging, and removed', async () => {
  const { site, showPane, saved, asked } = await openAgent();
  const { meeting, summary } = SEEDED_PAGES;
  const titles = () =>
    screen
      .getByTestId('knowledge-title')
      .elements()
      .map((title) => title.textContent);
  // Finds the offer by its title and presses the button in that row.
  const add = (title: string) =>
    screen.getByTestId('knowledge-offer-row').filter({ hasText: title }).getByRole('button').click();
  await showPane('知識');
  await button('加入文檔').click();
  await screen.getByRole('searchbox').fill('工地');
  await expect.element(screen.getByTestId('knowledge-offer-row')).toHaveLength(1);
  await add('工地會議紀錄');
  // The only match has been added, so the offers are empty while the search box keeps the focus.
  await expect.element(screen.getByTestId('knowledge-offer-empty')).toBeVisible();
  await expect.element(screen.getByRole('searchbox')).toHaveFocus();
  await screen.getByRole('searchbox').clear();
  await add('本週進度摘要');
  await button('完成').click();

  // Leaving the tab unmounts its pane, so after the return the two pages can come only from the
  // draft above it.
  await pane('基本').click();
  await pane('知識').click();
  await expect.poll(titles).toEqual(['工地會議紀錄', '本週進度摘要']);
  await expect.element(screen.getByText('已使用 69%')).toBeVisible();
  await expectAccessible();
  // The drop lands 4 pixels below the top edge of the first row, so the last page is placed before
  // it and not after it.
  await userEvent.dragAndDrop(
    screen.getByTestId('knowledge-grip').last(),
    screen.getByTestId('knowledge-row').first(),
    {
      targetPosition: { x: 100, y: 4 },
    },
  );
  await expect.poll(titles).toEqual(['本週進度摘要', '工地會議紀錄']);
  // Pressing a title with unsaved changes raises a question. The answer false declines it, and the
  // save further down shows that the draft is still there.
  await button('工地會議紀錄').click();
  await expect.poll(() => asked).toHaveLength(1);
  asked[0]!.answer(false);
  // After a page is saved, the site's description replaces the one with which it was added.
  await site.tables.document_pages.patch(summary, { title: '上週進度摘要' });
  await save();
  // The ids are stored in the dragged order, the summary first.
  expect((await saved()).knowledge).toEqual([summary, meeting]);

  await pane('知識').click();
  await expect.poll(titles).toEqual(['上週進度摘要', '工地會議紀錄']);
  await button('拿掉上週進度摘要').click();
  await save();
  expect((await saved()).knowledge).toEqual([meeting]);
});

test.each([
  { name: '工具', read: agentChoiceEndpoints.tools, line: '工具清單載入失敗' },
  { name: '技能', read: agentChoiceEndpoints.skills, line: '技能清單載入失敗' },
  { name: '知識', read: agentChoiceEndpoints.knowledge, line: '讀不到知識清單' },
])(
  '$name reports that its read failed, and a save does not change its choices',
  async ({ name, read, line }) => {
    const { site, showPane, saved } = await openAgent();
    // Taken before the failure, as the state that the save must preserve.
    const before = await saved();
    await site.disturb({ path: read.path, answer: { status: 500 } });
    await showPane(name);
    await expect.element(screen.getByRole('alert')).toHaveTextContent(line);
    await expect.element(screen.getByText('正在讀取中')).not.toBeInTheDocument();

    await pane('基本').click();
    // A changed name gives the save something to write while the choices stay unread.
    await screen.getByRole('textbox', { name: '名稱' }).fill('估價員');
    await save();
    // Compares all the fields, not just the name: choices that could not be read must not be
    // stored as empty ones.
    expect(await saved()).toEqual({ ...before, name: '估價員' });
  },
);

test('a tab opens at its top, however far the last one was scrolled', async () => {
  const { showPane } = await openAgent();
  await showPane('模型');
  await expect.element(select('Gemini 金鑰')).toBeVisible();
  const column = await screen.getByTestId('agent-form-scroll').findElement();
  column.scrollTo({ top: 300 });
  // Proves that the column is long enough to scroll. Otherwise the 0 at the end would say nothing.
  expect(column.scrollTop).toBe(300);
  await pane('基本').click();
  // Waits for the new tab to be drawn before the position is read.
  await expect.element(screen.getByTestId('agent-name')).toBeVisible();
  expect(column.scrollTop).toBe(0);
});

test('a reader sees the choices and can change none', async () => {
  const { showPane } = await openAgent({ as: 'wu' });
  await showPane('模型');
  await expect.element(select('Gemini 金鑰')).toBeDisabled();
  await expect.element(screen.getByRole('checkbox').first()).toBeDisabled();
  await pane('工具').click();
  await expect.element(screen.getByTestId('tool-picker-enabled')).toHaveTextContent('搜尋文檔');
  // The enabled tool is listed, but the picker has no button at all, neither for adding nor for
  // removing.
  await expect.element(screen.getByTestId('tool-picker').getByRole('button')).toHaveLength(0);
  await pane('知識').click();
  // Makes sure that the pane is drawn first, so that the missing button is not just one that has
  // yet to appear.
  await expect.element(screen.getByTestId('knowledge-usage')).toBeVisible();
  await expect.element(button('加入文檔')).not.toBeInTheDocument();
});
