/*
 * Runs the whole coding app in a browser against a test site, and checks the sidebar, drafts,
 * sending, and Environments that are missing or deleted. `openCoding` mounts the app with the
 * given rows and returns the site and handles to the page. Tests steer the timing by holding a
 * request or the sync: the hold is set before the action, and released once the state in between
 * has been checked or changed. Expected states are mostly awaited, because rows and addresses
 * change some time after the action.
 */
import { taskEndpoints } from '@velmora/core/ai-agent/requests/task-endpoints';
import { createEnvironmentEndpoint } from '@velmora/core/ai-agent/environments/create-environment-endpoint';
import { aiConversationEndpoints } from '@velmora/core/ai-agent/requests/ai-conversation-endpoints';
import { SITE_CHECK_PATH } from '@velmora/core/http/check-site';
import { codingConversationPath, codingDraftPath } from '@velmora/core/coding/coding-address';
import { aiConversationIdOf } from '@velmora/test-kit/ai-agent/ai-rows';
import {
  codingSiteRows,
  environmentIdOf,
  environmentRow,
  openCoding,
  spyLocalFolderActions,
  THIS_COMPUTER_ID,
} from '@velmora/test-kit/coding/open-coding';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { passTime } from '@velmora/test-kit/pass-time';
import { setOnline } from '@velmora/test-kit/set-online';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import CodingApp from './coding-app';

/**
 * Each title is mapped to the number of its Environment, or to null for none. Environment 2 is on
 * the computer 'gone', so it is listed under another place than this computer.
 */
const data = {
  ...codingSiteRows({ 修首頁: 1, 舊的筆電上: 2, 沒有環境了: null }),
  work_folders: [environmentRow(1, '網站'), environmentRow(2, '筆記', { computer_id: 'gone' })],
};

test('the sidebar is grouped by place, and the Side Panel shows what this computer can access', async () => {
  // A wrong text may stand there for just a moment, so an observer collects the text of the page
  // after each batch of DOM changes. A single check at the end would miss it.
  const drawn = new Set<string>();
  const observer = new MutationObserver(() => drawn.add(document.body.innerText));
  observer.observe(document.body, { childList: true, subtree: true });
  let held!: { arrived(): Promise<unknown>; release(): Promise<unknown> };
  const { screen, sidebar, pick, path, changes, button } = await openCoding({
    app: CodingApp,
    at: codingConversationPath(aiConversationIdOf(9)),
    data,
    platform: { localFolderActions: spyLocalFolderActions() },
    async prepare(site) {
      // The hold is set in `prepare`, since the read may already have been sent by the time
      // `openCoding` returns.
      held = await site.hold(aiConversationEndpoints.read);
    },
  });
  await held.arrived();
  await expect.element(screen.getByText('載入中…')).toBeVisible();
  await held.release();
  await expect.element(screen.getByText('從左邊選一段對話。')).toBeVisible();
  // Conversation 9 is not among the rows, so the app goes back to its start page once the
  // conversations are read.
  expect(path()).toBe('/coding');
  await expect
    .element(sidebar)
    .toHaveTextContent('這台電腦網站1修首頁原本的電腦筆記1舊的筆電上環境已刪除沒有環境了');
  // The record ends before the picks below, which may draw other texts. The mark for an empty
  // group must not be in it, as it would claim that there are no conversations before they were
  // read.
  observer.disconnect();
  expect([...drawn].join(), 'before the conversations were read').not.toContain('（沒有）');

  await pick('修首頁');
  await expect.element(changes).toHaveTextContent('修改README.md');
  expect(path()).toBe(codingConversationPath(aiConversationIdOf(1)));
  await expectAccessible();

  await pick('舊的筆電上');
  await expect
    .element(screen.getByTestId('environment-elsewhere'))
    .toHaveTextContent('請在這台電腦的桌面版查看');
  // Without an Environment there are no file changes to show, so the Side Panel keeps 指令 and
  // leaves out 變更.
  await pick('沒有環境了');
  await expect.element(screen.getByTestId('section-title').getByText('指令')).toBeVisible();
  await expect.element(screen.getByTestId('section-title').getByText('變更')).not.toBeInTheDocument();

  setOnline(false);
  await expect.element(button('建立環境')).toBeDisabled();
});

test("until this computer's id is known, its Environments are treated as those of another one, and 重試 reads the id again", async () => {
  // `id` reads this flag at each call, so setting it to true lets the next call succeed without a
  // new platform object.
  let isReachable = false;
  const id = async () => (isReachable ? THIS_COMPUTER_ID : Promise.reject(new Error('No response.')));
  const { sidebar, button } = await openCoding({
    app: CodingApp,
    data,
    platform: { thisComputer: { id, subscribe: () => () => {} } },
  });
  // While the id is unknown, 網站 stands under 原本的電腦. After the retry below it stands under 這台電腦.
  await expect.element(sidebar).toHaveTextContent(/讀不到這台電腦，請稍後再試。.*原本的電腦網站/);

  isReachable = true;
  await button('重試').click();
  await expect.element(sidebar).toHaveTextContent('建立環境這台電腦網站');
});

test('a draft waits for its clone, and its first message starts a Coding Conversation there', async () => {
  const environment = environmentRow(1, '網站', { kind: 'cloud', computer_id: null, clone_state: 'cloning' });
  const { screen, site, router, sidebar, box, button, send, path } = await openCoding({
    app: CodingApp,
    prepare: (site) => site.tables.work_folders.put(environment),
  });
  await button('在這個環境開新對話').click();
  await box.fill('開始吧');
  await expect.element(screen.getByText('正在從 GitHub 複製…')).toBeVisible();
  // Text can be typed while the clone is running, but it cannot be sent yet.
  await expect.element(button('送出')).toBeDisabled();

  // A failed clone still leaves an empty Environment that can be used. The draft therefore shows
  // the reason, keeps the text, and can send it below. The new name is checked in the sidebar
  // after that.
  await site.tables.work_folders.patch(environment.id, {
    name: '新網站',
    clone_state: 'failed',
    clone_reason: '連不上 GitHub。',
  });
  await expect
    .element(screen.getByTestId('coding-draft-clone-failed'))
    .toHaveTextContent('連不上 GitHub。環境已經建好，是空的。');
  await expect.element(box).toHaveValue('開始吧');

  await site.services.agent.script([{ say: '好的' }], { title: '起頭' });
  await send('開始吧');
  await expect.element(sidebar).toHaveTextContent('新網站1');
  // This test starts without conversations, so the first row is the one that the message has just
  // made.
  const [made] = await site.tables.ai_conversations.all();
  expect(made).toMatchObject({ mode: 'task', is_coding: 1, work_folder_id: environment.id });
  await expect.poll(path).toBe(codingConversationPath(made!.id));
  await expect.element(screen.getByTestId('coding-draft')).not.toBeInTheDocument();
  // The focus is kept only if the send box is not mounted again when the draft becomes a
  // conversation.
  await expect.element(box).toHaveFocus();

  // Back opens a new draft with the same Environment.
  await router.navigate(-1);
  await expect.element(screen.getByTestId('coding-draft')).toBeVisible();
  await site.services.agent.script([{ say: '好的' }]);
  await send('另一件事');
  await expect.element(sidebar).toHaveTextContent('新網站2');

  // Environment 9 has no row, so the address of its draft leads back to the start page.
  await router.navigate(codingDraftPath(environmentIdOf(9)));
  await expect.poll(path).toBe('/coding');
});

test('在這個環境開新對話 begins another task while the first message of one is on its way', async () => {
  const { screen, site, box, button, send } = await openCoding({ app: CodingApp, data });
  const start = button('在這個環境開新對話').first();
  await start.click();
  // The hold keeps the first task from starting, so that the second draft is opened while the
  // first message is still on its way.
  const held = await site.hold(taskEndpoints.start);
  await send('修頁尾');
  // These words are typed after sending and before the next draft is opened. The new draft must
  // not take them over, which is why the box has to hold exactly 修選單 below.
  await userEvent.keyboard('還有');
  await held.arrived();

  await start.click();
  await userEvent.keyboard('修選單');
  await expect.element(box).toHaveValue('修選單');
  await held.release();
  await expect.poll(() => site.tables.ai_messages.where({ content: '修頁尾' })).toHaveLength(1);
  // The first task has begun by now, but the second draft must stay on the screen: a late answer
  // may not move the user to another conversation.
  await expect.element(screen.getByTestId('coding-draft')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => site.tables.ai_messages.where({ content: '修選單' })).toHaveLength(1);
  // The data already holds conversations, so only the last two are looked at. Both must belong to
  // Environment 1, whose button was pressed twice.
  const begun = (await site.tables.ai_conversations.all()).slice(-2);
  expect(begun.map((row) => row.work_folder_id)).toEqual([environmentIdOf(1), environmentIdOf(1)]);
});

test('messages that are sent while the site restarts wait for the site, and none is sent twice', async () => {
  const { site, box, button, send } = await openCoding({ app: CodingApp, data });
  await button('在這個環境開新對話').first().click();
  // The first message starts the conversation and the second is saved in it, so the two passes use
  // different endpoints. This is why each endpoint is expected once at the end.
  for (const words of ['修頁尾', '修選單']) {
    const paths = [SITE_CHECK_PATH, taskEndpoints.start.path, taskEndpoints.saveMessage.path];
    // The site check answers 503 too, as it would during a real restart. Each `end` lifts the
    // disturbance of one path.
    const ends = await Promise.all(paths.map((path) => site.disturb({ path, answer: { status: 503 } })));
    await send(words);
    // An empty box shows that the app has taken the message, although the site cannot save it yet.
    await expect.element(box).toHaveValue('');
    await passTime(1000);
    for (const end of ends) await end();
    // From here, the clock runs by itself: a message only waits for 30 seconds, and the site may be slower than that.
    await expect.poll(() => site.tables.ai_messages.where({ content: words })).toHaveLength(1);
  }
  expect(await site.askedFor(taskEndpoints.start)).toHaveLength(1);
  expect(await site.askedFor(taskEndpoints.saveMessage)).toHaveLength(1);
});

test('the draft of each Environment keeps its text, also if it was opened from a conversation', async () => {
  const { screen, box, pick, path, router } = await openCoding({
    app: CodingApp,
    data: { ...data, work_folders: [environmentRow(1, '網站'), environmentRow(2, '筆記')] },
  });
  await pick('修首頁');
  await expect.poll(path).toContain('conversation');
  // Presses the button in the group of the named Environment, then waits until the draft shows
  // that name, so that the next input cannot land in the former draft.
  const openDraft = async (name: string) => {
    await screen
      .getByTestId('coding-folder')
      .filter({ hasText: name })
      .getByLabelText('在這個環境開新對話')
      .click();
    await expect.element(screen.getByTestId('coding-draft')).toHaveTextContent(name);
  };
  await openDraft('網站');
  await box.fill('換標題');
  await openDraft('筆記');
  await expect.element(box).toHaveValue('');
  await openDraft('網站');
  await expect.element(box).toHaveValue('換標題');

  // The address changes and comes back before anything else is rendered.
  await Promise.all([router.navigate('/coding'), router.navigate(codingDraftPath(environmentIdOf(1)))]);
  // The draft must still accept input after the quick change of address: 換標題 followed by 和圖片 gives
  // 換標題和圖片.
  await userEvent.click(box);
  await userEvent.keyboard('和圖片');
  await expect.element(box).toHaveValue('換標題和圖片');
});

test('a new Environment opens its draft before its row is synced', async () => {
  const { screen, site, path } = await openCoding({ app: CodingApp });
  const empty = screen.getByTestId('coding-no-environment');
  await expect.element(empty).toHaveTextContent('還沒有環境。按「建立環境」開始。');

  // With the sync on hold the new row cannot arrive, so the draft has to open from the answer to
  // the create request.
  await site.sync.hold();
  await empty.getByRole('button', { name: '建立環境' }).click();
  await screen.getByTestId('environment-create-name').fill('試做');
  const held = await site.hold(createEnvironmentEndpoint);
  await screen.getByTestId('environment-create-submit').click();
  await held.arrived();
  // The send box is not clicked first. What is typed while the request is held, 'memo at 3', and
  // what is typed once the draft is there, ' report', must end up in it as one text.
  await userEvent.keyboard('memo at 3');
  await held.release();
  await expect.element(screen.getByTestId('coding-draft')).toHaveTextContent('試做');
  await userEvent.keyboard(' report');
  await expect.element(screen.getByRole('textbox', { name: '輸入訊息' })).toHaveValue('memo at 3 report');
  expect(path()).toBe(codingDraftPath((await site.tables.work_folders.all())[0]!.id));

  await site.sync.release();
  // Once the row is synced, the Environment appears in the sidebar under 雲端, marked as empty
  // because nothing has been sent.
  await expect.element(screen.getByTestId('coding-place')).toHaveTextContent('雲端試做（沒有）');
});

// The two cases type into different boxes: the send box of a draft, and the commit message of
// conversation 1. Both belong to Environment 1, so removing its row affects either text.
test.each(['new task', 'Commit'])(
  'the text of a %s is offered for copying if its Environment is deleted on another device',
  async (typed) => {
    const { site, box, message, button, copied } = await openCoding({
      app: CodingApp,
      at:
        typed === 'Commit'
          ? codingConversationPath(aiConversationIdOf(1))
          : codingDraftPath(environmentIdOf(1)),
      data,
      platform: { localFolderActions: spyLocalFolderActions() },
    });
    await (typed === 'Commit' ? message : box).click();
    await userEvent.keyboard('把首頁改成');
    await site.tables.work_folders.remove(environmentIdOf(1));
    await expect.element(page.getByText('環境「網站」已經刪除')).toBeVisible();
    await button('複製訊息').click();
    // Exactly one text must have been copied, and it must be the one that was typed before the
    // Environment disappeared.
    await expect.poll(() => copied).toEqual(['把首頁改成']);
  },
);
