/*
 * Checks that text typed straight after an action ends up in the box the person meant, even while
 * the site is silent or the app's code is still loading. A typical test opens an app with seeded
 * rows, holds the site's answers with `silence`, acts, types, releases the answers and then reads
 * the box again. The hold comes after the thing to press has been drawn, as its rows come from the
 * same site. `chooseInMenu` prepares the cases that begin in a colleague's chat, and
 * `expectOnlyGreeting` checks that no typing leaked into it.
 */
import { createEnvironmentEndpoint } from '@velmora/core/ai-agent/environments/create-environment-endpoint';
import AiAgentApp from '@velmora/app-ai-agent/ai-agent-app';
import BoardApp from '@velmora/app-board/board-app';
import CalendarApp from '@velmora/app-calendar/calendar-app';
import CodingApp from '@velmora/app-coding/coding-app';
import ConversationApp from '@velmora/app-conversation/conversation-app';
import DatasetApp from '@velmora/app-dataset/dataset-app';
import DocumentApp from '@velmora/app-document/document-app';
import MediaEditorApp from '@velmora/app-media-editor/media-editor-app';
import SettingsApp from '@velmora/app-settings/settings-app';
import { loadAppAhead } from '@velmora/shell/frame/app-host/lazy-app-of';
import { createGuardedNavigate } from '@velmora/shell/frame/leave-question/guarded-navigate';
import { NEW_ITEM_REQUEST } from '@velmora/shell/new-item-request';
import type { ComponentType } from 'react';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent, type Locator } from 'vitest/browser';
import { aiConversationIdOf, aiSiteRows } from '../ai-agent/ai-rows';
import { openAiChat } from '../ai-agent/open-ai-chat';
import { chatScreen, SEEDED_CHATS } from '../conversation/conversation-screen';
import { compose, endComposing } from '../input-method';
import { openApp, type OpenAppOptions } from './open-app';
import { withMotion } from '../with-motion';
import { SEEDED_VIEWS } from '../../../../practice-site/src/features/custom-data/seed/seeded-tables';

withMotion();

/**
 * Has spaces and digits among the letters, so a key that was taken for a shortcut or a button
 * press shows up as a gap in the text.
 */
const WORDS = 'memo at 3 report 12';

type App = Awaited<ReturnType<typeof openApp>>;

/**
 * Both are locators, which search the page anew at each use. That is why the table can name
 * elements of pages that are not open yet.
 */
interface Place extends Pick<OpenAppOptions, 'app' | 'at' | 'seed'> {
  /** What opens the place. */
  press: Locator;
  /** The text box in which the person means to write. */
  box: Locator;
}

/**
 * A text name also matches inside a longer name, so several buttons can fit. `first` picks one,
 * because a click on a locator with several matches fails.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name }).first();
const sendBox = page.getByPlaceholder('輸入訊息...');
const CHATS: Pick<Place, 'app' | 'seed'> = { app: ConversationApp, seed: ['conversation'] };
const ATRIUM = `/conversation/internal/${SEEDED_CHATS.atrium}`;

/**
 * The label has to match exactly, or 「名稱」 would also find a field such as 「顯示名稱」.
 */
const inSettings = (tab: string, seed: Place['seed'], press: string, box: string): Place => ({
  app: SettingsApp,
  at: `/settings/${tab}`,
  seed,
  press: button(press),
  box: page.getByRole('dialog').getByLabelText(box, { exact: true }),
});

/**
 * Each key becomes part of a test's title, and the test of the ways back to an app looks up its
 * places by these keys, so rename them in both. `nth` counts from zero: a thread's send box is the
 * second one on the page, after the chat's own.
 */
const PLACES: Record<string, Place> = {
  'a chat': { ...CHATS, at: '/conversation', press: chatScreen.row('吳思穎'), box: sendBox },
  'a thread': { ...CHATS, at: ATRIUM, press: button('3 則回覆'), box: sendBox.nth(1) },
  編輯頻道: { ...CHATS, at: ATRIUM, press: button('編輯頻道'), box: page.getByLabelText('頻道名稱') },
  搜尋訊息: { ...CHATS, at: ATRIUM, press: button('搜尋訊息'), box: page.getByLabelText('搜尋訊息').last() },
  'an AI conversation': {
    app: AiAgentApp,
    at: '/ai-agent',
    seed: ['aiAgent'],
    press: button('讀書會海報的標語'),
    box: sendBox,
  },
  'an agent for a new AI conversation': {
    app: AiAgentApp,
    at: '/ai-agent',
    seed: ['agents'],
    press: button(/^導覽員/),
    box: sendBox,
  },
  新增排程工作: {
    app: AiAgentApp,
    at: '/ai-agent/scheduled-work',
    seed: ['aiAgent'],
    press: button('新增排程工作'),
    box: page.getByLabelText('名稱'),
  },
  'a coding conversation': {
    app: CodingApp,
    at: '/coding',
    seed: ['coding'],
    press: button('網站要怎麼部署'),
    box: sendBox,
  },
  'a new coding conversation': {
    app: CodingApp,
    at: '/coding',
    seed: ['coding'],
    press: button('在這個環境開新對話'),
    box: sendBox,
  },
  新增變數: inSettings('variables', ['variables'], '新增變數', '名稱'),
  連結聊天頻道: inSettings('chat-channels', ['chatChannels'], '連結頻道', '顯示名稱'),
  建立個人權杖: inSettings('api-access', ['apiAccess'], '建立個人權杖', '名稱'),
  新增專案: inSettings('projects', ['projects'], '新增專案', '專案名稱'),
  建立環境: inSettings('coding-environment', ['coding'], '建立環境', '名稱'),
  'an MCP server': {
    app: SettingsApp,
    at: '/settings/mcp',
    seed: ['aiAgent'],
    press: button('新增 MCP 伺服器'),
    box: page.getByRole('textbox', { name: '名稱' }).first(),
  },
};

/** From now on the site answers nothing. */
const silence = ({ site }: App) => site.hold({}, { times: 10_000 });

/**
 * Read from the store and not from the page, so the result does not depend on how a toast is
 * drawn.
 */
const toasts = ({ services }: App) => services.toasts.getState().messages.map(({ title }) => title);

test.each(Object.entries(PLACES))(
  '%s: what is typed right after the press is in its text box, also on a slow site',
  async (_name, { press, box, ...options }) => {
    const app = await openApp(options);
    // Has to come before the silence, since the button may depend on rows that the site still has
    // to send.
    await expect.element(press).toBeEnabled();
    const held = await silence(app);
    // Stays null if no click reaches the window, and the comparison below then fails.
    let focused: Element | null = null;
    const note = () => (focused = document.activeElement);
    // In the bubbling phase the window comes last, after the handlers nearer the button, so `note`
    // sees the focus as those handlers left it.
    window.addEventListener('click', note);
    onTestFinished(() => window.removeEventListener('click', note));

    await press.click();
    // Compares the focus noted during the click and not the present one. A box that is focused
    // only later, by a timer or an answer, fails here even if it is ready by now.
    expect(focused).toBe(await box.findElement());
    // An input method begins its word only in a text box that has the focus already.
    await compose('ㄏㄨㄟˋ');
    await endComposing('會');
    await userEvent.keyboard(WORDS);
    // Anchored at the end only: text that the box already held may stand in front, but the typed
    // part has to be whole and in order.
    const typed = expect.stringMatching(new RegExp(`會${WORDS}$`));
    await expect.element(box).toHaveValue(typed);
    await held.release();
    await expect.poll(() => app.site.asked()).not.toEqual([]);
    // The same check as before the release, because an arriving answer could redraw the form, wipe
    // the text or take the focus.
    await expect.element(box).toHaveValue(typed);
    await expect.element(box).toHaveFocus();
    // Text that finds no box is offered in a toast, so an empty list also shows that nothing was
    // given up.
    expect(toasts(app)).toEqual([]);
  },
);

test('編輯聊天頻道: what is typed until the channel is read is in its name', async () => {
  const { press, box, ...options } = inSettings(
    'chat-channels',
    ['chatChannels'],
    '編輯 港邊書店官方帳號',
    '顯示名稱',
  );
  const app = await openApp(options);
  await expect.element(press).toBeVisible();
  // Nothing is checked between this hold and the release, unlike in the table's test: the name
  // comes from the channel, which the site has not sent yet.
  const held = await silence(app);
  await press.click();
  await userEvent.keyboard(WORDS);
  await held.release();
  // The dot demands at least one character before the typed words, so the stored name has to be
  // kept, with the typing after it.
  await expect.element(box).toHaveValue(expect.stringMatching(new RegExp(`.${WORDS}$`)));
  await expect.element(box).toHaveFocus();
  expect(toasts(app)).toEqual([]);
});

test('接續對話: what is typed until the site has made the new conversation is in its send box', async () => {
  const app = await openApp({ app: AiAgentApp, at: '/ai-agent', seed: ['aiAgent'] });
  await button('讀書會海報的標語').click();
  await expect.element(button('接續對話')).toBeVisible();
  // Taken once the old conversation is open. A different path later proves that the box being
  // checked belongs to the new one.
  const address = app.path();
  const held = await silence(app);
  await button('接續對話').click();
  await userEvent.keyboard(WORDS);
  await held.release();
  await expect.poll(app.path).not.toBe(address);
  await expect.element(sendBox).toHaveValue(WORDS);
  await expect.element(sendBox).toHaveFocus();
  expect(toasts(app)).toEqual([]);
});

/** Opens a chat with a colleague, writes something there, and then chooses an item in the program's menu. */
async function chooseInMenu(
  name: 'ai-agent' | 'board' | 'dataset' | 'document',
  NextApp: ComponentType,
  seed: 'aiAgent' | 'customData' | 'document',
  loading?: Promise<void>,
  at = `/${name}${name === 'ai-agent' ? '/conversation' : ''}`,
) {
  // The comma expression waits for `loading` and then gives the module. Without `loading` the wait
  // ends at once; with it, the code counts as still loading until the test resolves the promise.
  const entry = { title: name, load: async () => (await loading, { default: NextApp }) };
  // Skipped when `loading` is given, because this wait could not end before the caller has
  // resolved it.
  if (!loading) await loadAppAhead(entry);
  const app = await openApp({ ...CHATS, at: ATRIUM, apps: { [name]: entry }, seed: ['conversation', seed] });
  await sendBox.click();
  // Leaves the caret and an unsent draft in the colleague's chat. `expectOnlyGreeting` looks for
  // this same text.
  await userEvent.keyboard('早安');
  // Held after the chat is in use and before the move, so the next app opens without answers until
  // the caller releases them.
  const held = await silence(app);
  // Takes the place of the click in the menu: the move carries the request for a new item as its
  // state. Unless `at` is given, `board` leads to `/board` and `ai-agent` to
  // `/ai-agent/conversation`.
  const move = createGuardedNavigate(app.router, app.platform.askToConfirm!);
  await move(at, { state: NEW_ITEM_REQUEST });
  return { app, held };
}

/**
 * The whole value is compared, so a single stray letter after the greeting fails. It leaves the
 * app under test, so call it last.
 */
const expectOnlyGreeting = async ({ router }: App) => {
  await router.navigate(ATRIUM);
  await expect.element(sendBox).toHaveValue('早安');
};

test('新增 AI 對話 in the menu: not one letter goes to the colleague in whose chat the caret was', async () => {
  const { app, held } = await chooseInMenu('ai-agent', AiAgentApp, 'aiAgent');
  await userEvent.keyboard(WORDS);
  // Both apps use the same placeholder, so this locator now finds the AI app's box. The
  // colleague's box is checked separately at the end.
  await expect.element(sendBox).toHaveValue(WORDS);
  await held.release();
  // The row shows that the site's answers have been drawn, so the value is read again after them
  // and not too early.
  await expect.element(button('讀書會海報的標語')).toBeVisible();
  await expect.element(sendBox).toHaveValue(WORDS);
  await expectOnlyGreeting(app);
});

test('新增文檔 in the menu: all that is typed right after it is in the title of the new page', async () => {
  // Loads the editor beforehand, so that only the site is slow in this test.
  await import('@velmora/app-document/page/page-editor');
  const { app, held } = await chooseInMenu('document', DocumentApp, 'document');
  await userEvent.keyboard(WORDS);
  const title = page.getByRole('textbox', { name: '頁面標題' });
  await expect.element(title).toHaveValue(WORDS);
  await held.release();
  await expect.element(button('新增私人頁面')).toBeInTheDocument();
  await expect.element(title).toHaveValue(WORDS);
  await expect.element(title).toHaveFocus();
  await expectOnlyGreeting(app);
});

test.each([
  ['document', DocumentApp, 'document', () => page.getByRole('textbox', { name: '頁面標題' })],
  ['ai-agent', AiAgentApp, 'aiAgent', () => sendBox],
] as const)(
  'a new item in the menu, while the code of its app (%s) is still loading: all that is typed is in its box',
  async (name, NextApp, seed, box) => {
    const { promise: loading, resolve: endLoading } = Promise.withResolvers<void>();
    const { app, held } = await chooseInMenu(name, NextApp, seed, loading);
    await userEvent.keyboard(WORDS);
    // The word is begun while the code is loading and ended when the real box is there, so the
    // change to that box falls in the middle of a composition.
    await compose('ㄏㄨㄟˋ');
    endLoading();
    await expect.element(box()).toBeInTheDocument();
    await endComposing('會');
    await expect.element(box()).toHaveValue(`${WORDS}會`);
    await expect.element(box()).toHaveFocus();
    await held.release();
    await expectOnlyGreeting(app);
  },
);

test('新增文檔 while its code is still loading: Enter leads from the title to the text, as in the page itself', async () => {
  const { promise: loading, resolve: endLoading } = Promise.withResolvers<void>();
  const { held } = await chooseInMenu('document', DocumentApp, 'document', loading);
  // Only the code is slow in this test, so the site may answer from here on.
  await held.release();
  // Enter is pressed before the page's code has loaded. It still has to divide the keys: `Plan`
  // for the title, `memo` for the text below it.
  await userEvent.keyboard('Plan{Enter}memo');
  endLoading();
  await expect.element(page.getByRole('textbox', { name: '頁面標題' })).toHaveValue('Plan');
  // The editor is not a form field, so its text is read from the element. Until it is drawn the
  // expression gives undefined and the poll goes on.
  await expect.poll(() => document.querySelector('.ProseMirror')?.textContent).toBe('memo');
});

// Each row holds the keys, the text that should be sent and what should stay in the box. Enter
// alone sends 「好」 and empties the box; Shift with Enter sends nothing and leaves 「早安」 with a line
// break.
test.each([
  ['好{Enter}', '好', ''],
  ['早安{Shift>}{Enter}{/Shift}', '', '早安\n'],
])(
  'a new AI chat whose code is still loading: after %s, what was ended with Enter is sent, and nothing else',
  async (keys, sent, left) => {
    const { promise: loading, resolve: endLoading } = Promise.withResolvers<void>();
    const { app, held } = await chooseInMenu('ai-agent', AiAgentApp, 'aiAgent', loading);
    await held.release();
    await userEvent.keyboard(keys);
    endLoading();
    await expect.element(sendBox).toHaveValue(left);
    // Matches the whole content, so seeded messages with other words do not count.
    const sentBy = async () =>
      (await app.site.tables.ai_messages.all()).filter(({ content }) => content === sent);
    // The second row has an empty `sent`. There is no message to wait for, and the text left in
    // the box is the proof.
    if (sent) await expect.poll(sentBy).toHaveLength(1);
    await expect.element(sendBox).toHaveFocus();
    await expectOnlyGreeting(app);
  },
);

test.each(['loaded', 'still loading'])(
  'AI Agent in the Navigation Rail, while its code is %s: all that is typed is in the send box',
  async (state) => {
    const { promise: loading, resolve: endLoading } = Promise.withResolvers<void>();
    const entry = { title: 'AI Agent', load: async () => (await loading, { default: AiAgentApp }) };
    // The promise has to be resolved first, or `loadAppAhead` would wait for it without end. The
    // second `endLoading` further down then changes nothing, as a promise settles only once.
    if (state === 'loaded') {
      endLoading();
      await loadAppAhead(entry);
    }
    const app = await openApp({
      ...CHATS,
      at: ATRIUM,
      apps: { 'ai-agent': entry },
      seed: ['conversation', 'aiAgent'],
    });
    await sendBox.click();
    await userEvent.keyboard('早安');
    const rail = page.getByRole('link', { name: 'AI Agent' });
    await rail.click();
    await userEvent.keyboard(WORDS);
    endLoading();
    await expect.element(button('讀書會海報的標語')).toBeVisible();
    await expect.element(sendBox).toHaveValue(WORDS);
    await expect.element(sendBox).toHaveFocus();

    await button('讀書會海報的標語').click();
    // The unsent words belong to the new conversation, so an existing one has to open with an
    // empty box.
    await expect.element(sendBox).toHaveValue('');
    await rail.click();
    await userEvent.keyboard('!');
    await expect.element(page.getByRole('heading', { name: '新對話' })).toBeVisible();
    // The draft is back after the second visit, and the new key was added behind it, not in place
    // of it.
    await expect.element(sendBox).toHaveValue(`${WORDS}!`);
    expect(toasts(app)).toEqual([]);
    await expectOnlyGreeting(app);
  },
);

const BACK = 'a step back';
const LINK = 'a link or notification';
test.each([
  [BACK, 'a chat'],
  [BACK, 'an AI conversation'],
  [BACK, 'a coding conversation'],
  [BACK, 'a new coding conversation'],
  [LINK, 'a chat'],
  [LINK, 'an AI conversation'],
  [LINK, 'a coding conversation'],
])(
  '%s leads from another app to %s: all that is typed until it is drawn is in its send box',
  async (way, name) => {
    const { press, ...place } = PLACES[name]!;
    // A bare app with one text box. The click in it puts the focus in another app before the way
    // back begins.
    const Board = () => <input aria-label="名稱" />;
    const app = await openApp({ ...place, apps: { board: Board } });
    await press.click();
    await expect.element(sendBox).toHaveFocus();
    // Without this wait, `address` could still be the place's starting address, and the link would
    // lead there.
    await expect.poll(app.path).not.toBe(place.at);
    const address = app.path();
    await app.router.navigate('/board');
    await page.getByLabelText('名稱').click();

    // The step back returns to the history entry before `/board`, while the link goes to the same
    // address as a move of its own.
    if (way === BACK) await app.router.navigate(-1);
    else await createGuardedNavigate(app.router, app.platform.askToConfirm!)(address);
    await userEvent.keyboard(WORDS);
    await compose('ㄏㄨㄟˋ');
    await endComposing('會');
    await expect.element(sendBox).toHaveValue(`${WORDS}會`);
    await expect.element(sendBox).toHaveFocus();
    expect([app.path(), toasts(app)]).toEqual([address, []]);
  },
);

test('到智能工作台設計 of an asset: what is typed until its picture is read is the prompt of the new card', async () => {
  const app = await openApp({
    app: MediaEditorApp,
    at: '/media-editor/asset',
    seed: ['assets', 'mediaEditor'],
  });
  const asset = page.getByTestId('asset-card').first();
  await asset.hover();
  // Held before the press, so the picture cannot be read until all the words have been typed.
  const held = await silence(app);
  await asset.getByRole('button', { name: '到智能工作台設計' }).click();
  await userEvent.keyboard(WORDS);
  await held.release();
  await expect.poll(app.path).toBe('/media-editor/image');
  // Other cards may have a prompt as well, so the new card's prompt is taken as the last one.
  const prompt = page.getByRole('textbox', { name: '提示詞' }).last();
  await expect.element(prompt).toHaveFocus();
  await expect.element(prompt).toHaveValue(WORDS);
});

test('同意 of a question in an AI chat: what is typed next is in the send box', async () => {
  const data = aiSiteRows({ title: '詢價', says: ['桂花要多少錢？'] });
  const app = await openAiChat({
    app: AiAgentApp,
    data,
    at: `/ai-agent/conversation/${aiConversationIdOf(1)}`,
  });
  const tool = { name: 'send_mail', label: '寄信', arguments: {}, approval: { reason: '會寄出詢價信。' } };
  // The tool asks for approval before the agent goes on to its second step, so the press on 「同意」
  // and the typing fall between the two.
  await app.site.services.agent.script([{ tool }, { say: '寄出了。' }]);
  await app.send('幫我詢價');
  // The conversation's row in the list says 「等你同意」.
  await page.getByRole('button', { name: '同意', exact: true }).click();
  await userEvent.keyboard(WORDS);
  await expect.element(sendBox).toHaveValue(WORDS);
  await expect.element(app.messageList).toHaveTextContent('寄出了。');
});

test('建立環境: what is typed during a save that is refused stays together, and otherwise the name has the focus', async () => {
  const app = await openApp({ app: CodingApp, at: '/coding', seed: ['coding'] });
  await button('建立環境').click();
  await userEvent.keyboard('Garden');
  const submit = page.getByTestId('environment-create-submit');
  const name = page.getByTestId('environment-create-name');
  // Plays one save that the site refuses with 422, and runs `whileSaving` between the request's
  // arrival and its answer. The refusal is good for one request, so each call sets up its own.
  const refuse = async (whileSaving: () => Promise<void>) => {
    const answer = { status: 422, body: { message: '名稱重複了', errors: { name: ['名稱重複了'] } } };
    await app.site.disturb({ path: createEnvironmentEndpoint.path, answer, times: 1 });
    const held = await app.site.hold(createEnvironmentEndpoint);
    await submit.click();
    // Makes sure that the keys of `whileSaving` are pressed during the save and not before it.
    await held.arrived();
    await whileSaving();
    await held.release();
    // The button works again when the save has ended, so whatever the caller types next comes
    // after the refusal.
    await expect.element(submit).toBeEnabled();
  };
  // Nothing is typed during this save, so the name has the focus afterwards and ` 2` turns
  // `Garden` into `Garden 2`.
  await refuse(async () => {});
  await userEvent.keyboard(' 2');
  await expect.element(name).toHaveValue('Garden 2');

  // The typing starts during the save and goes on after the refusal. Both halves have to land in
  // 「內容」, where `memo at 3` and ` report 12` make up `WORDS`.
  await refuse(() => userEvent.keyboard('memo at 3'));
  await userEvent.keyboard(' report 12');
  await expect.element(page.getByRole('textbox', { name: '內容' })).toHaveValue(WORDS);
  // No toast may appear while the person is still writing. One follows after the click has moved
  // the focus to the name.
  expect(toasts(app)).toEqual([]);
  await name.click();
  await expect.element(name).toHaveValue('Garden 2');
  await expect.poll(() => toasts(app)).toHaveLength(1);
});

test('新增資料集資料 in the menu: all that is typed right after it is in the title of the new row', async () => {
  const at = `/dataset/${SEEDED_VIEWS.allBooks}`;
  // `undefined` means that the app's code is loaded ahead. The address is given because the row is
  // to be made in this view, and the default would be just `/dataset`.
  const { app, held } = await chooseInMenu('dataset', DatasetApp, 'customData', undefined, at);
  await userEvent.keyboard(WORDS);
  await held.release();
  const title = page.getByRole('dialog').getByRole('textbox', { name: '標題' });
  await expect.element(title).toHaveValue(WORDS);
  await expect.element(title).toHaveFocus();
  expect(toasts(app)).toEqual([]);
});

test('新增看板資料 in the menu: if it first asks for the board, what was typed meanwhile is offered in a toast', async () => {
  const { app, held } = await chooseInMenu('board', BoardApp, 'customData');
  await userEvent.keyboard(WORDS);
  await held.release();
  await expect.element(page.getByRole('dialog')).toBeVisible();
  // The dialog asks for a board and has no title to take the words, so they have to come back as
  // one toast.
  expect(toasts(app)).toHaveLength(1);
  await userEvent.keyboard('{Escape}');
  await expectOnlyGreeting(app);
});

test('an event opens at once with its title, and what is typed meanwhile does not open it again', async () => {
  const app = await openApp({ app: CalendarApp, at: '/calendar', seed: ['calendar'] });
  const event = page.getByTestId('board-bar').filter({ hasText: '夏季書展' }).first();
  await expect.element(event).toBeVisible();
  const held = await silence(app);
  await event.click();
  const dialog = page.getByRole('dialog', { name: '夏季書展' });
  // The dialog itself has the focus, not one of its fields. If the focus had stayed on the event,
  // the spaces in `WORDS` could press it again.
  await expect.element(dialog).toHaveFocus();
  await userEvent.keyboard(WORDS);
  await held.release();
  await expect.element(dialog.getByRole('textbox', { name: '標題' })).toHaveValue('夏季書展');
  expect([page.getByRole('dialog').elements().length, toasts(app)]).toEqual([1, []]);
});

test('a chat that does not exist: what was typed for it is offered in a toast, and not in the next dialog', async () => {
  const app = await openApp({
    ...CHATS,
    at: '/conversation',
    apps: { board: () => <input aria-label="名稱" /> },
  });
  // Starts the way from another app, so the chat's address is reached by a move inside the program
  // and not by loading the page.
  await app.router.navigate('/board');
  await page.getByLabelText('名稱').click();
  await app.router.navigate('/conversation/internal/c0000000-0000-4000-8000-0000000000ff');
  await userEvent.keyboard(WORDS);
  await page.getByRole('button', { name: '內部對話', exact: true }).click();
  // Words kept for the missing chat must not go to the next text box that opens, so this one has
  // to be empty.
  await expect.element(page.getByLabelText('搜尋員工')).toHaveValue('');
  await expect.poll(() => toasts(app)).toContain('你正在寫的內容還沒儲存，它的表單就關閉了');
});
