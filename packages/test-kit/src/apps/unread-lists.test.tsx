/*
 * Holds back the requests or the sync that fill a list and checks that meanwhile no text on the
 * page claims the list is empty. One test delays reads for each entry of a table of screens, lets
 * them fail, expects the error text with a retry button, then repairs the answer and brings the
 * connection back. The other pauses the sync, lets the local database be read while its tables are
 * empty, and then resumes. Both start a watcher before the app opens, and its growing array of
 * recorded texts must still be empty at each check.
 */
import AiAgentApp from '@velmora/app-ai-agent/ai-agent-app';
import BoardApp from '@velmora/app-board/board-app';
import CalendarApp from '@velmora/app-calendar/calendar-app';
import CodingApp from '@velmora/app-coding/coding-app';
import ConversationApp from '@velmora/app-conversation/conversation-app';
import DatasetApp from '@velmora/app-dataset/dataset-app';
import DocumentApp from '@velmora/app-document/document-app';
import MediaEditorApp from '@velmora/app-media-editor/media-editor-app';
import SettingsApp from '@velmora/app-settings/settings-app';
import WorkflowApp from '@velmora/app-workflow/workflow-app';
import { scheduledWorkEndpoints } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-endpoints';
import { gitHubEndpoints } from '@velmora/core/ai-agent/environments/github-accounts';
import { customerEndpoints } from '@velmora/core/conversation/requests/conversation-endpoints';
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import { editFileEndpoints } from '@velmora/core/media-editor/image-editor/edit-file-endpoints';
import { themeEndpoints } from '@velmora/core/media-editor/theme/theme-endpoints';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { expect, onTestFinished, test } from 'vitest';
import { nextFrames } from '../next-frames';
import { setOnline } from '../set-online';
import { openApp, type OpenAppOptions } from './open-app';
import { SEEDED_CHATS } from '../conversation/conversation-screen';
import { SEEDED_WORKFLOWS } from '../site/workflow';

/** Texts that say that a list is empty. */
const SAYS_NONE = /還沒有(?!讀到)|尚無|目前沒有|沒有可|找不到符合|（沒有）|^未選$|先在「憑證」/;

/**
 * Records each text on the page that says that a list is empty, however briefly it is shown. `none` is one more such
 * text, which only this screen uses.
 */
function watchForEmptyWords(none?: string): string[] {
  // The caller gets this array itself, so texts found after the return still appear in it and the
  // same check can be repeated later in a test.
  const seen: string[] = [];
  const look = () => {
    // Each batch of changes walks the whole body again, so one text that stays can be recorded
    // many times. The tests only ask whether the array is empty.
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const words = texts.currentNode.textContent ?? '';
      // The pattern has no `g` flag, so `test` keeps no position between calls. It matches inside
      // a longer text, as in 「還沒有檔案」 but not 「還沒有讀到」, while `none` must equal the whole text node.
      // When `none` is left out, it is undefined and equals no text.
      if (SAYS_NONE.test(words) || words === none) seen.push(words);
    }
  };
  const watch = new MutationObserver(look);
  // A text can change in place without its node being replaced, which only `characterData`
  // reports.
  watch.observe(document.body, { childList: true, subtree: true, characterData: true });
  onTestFinished(() => watch.disconnect());
  return seen;
}

/** People who use a screen reader look for the main heading, so each screen must have exactly one, visible or not. */
const mainHeadings = () => document.querySelectorAll('h1');

const PROJECT = '7a1e0000-0000-4000-8000-000000000001';

interface Screen extends Pick<OpenAppOptions, 'app' | 'at' | 'seed'> {
  /** What the screen says after its request has failed. */
  fails: string;
  /** What a select of this screen shows when nothing is picked. It must not say so before the choices were read. */
  none?: string;
  /** The button that opens the list. */
  press?: string;
  /** A heading beside the list, if that appears later than the request is sent. */
  heading?: string;
  /** The path of the only request that fails. Without it, all reads fail but that of the start-up. */
  path?: string;
}

/**
 * The keys name the tests. With a `path`, the rest of the screen can load, as for 新增節點, whose
 * button must be there to be pressed.
 */
const SCREENS: Record<string, Screen> = {
  'the bell': {
    app: <main />,
    at: '/document',
    seed: ['notifications'],
    press: '通知',
    fails: '讀不到通知。',
  },
  boards: { app: BoardApp, at: '/board', seed: ['customData'], fails: '讀取看板的清單失敗，請再試一次。' },
  calendars: { app: CalendarApp, at: '/calendar', seed: ['calendar'], fails: '行事曆讀取失敗。' },
  datasets: { app: DatasetApp, at: '/dataset', seed: ['customData'], fails: '讀取失敗，請再試一次。' },
  workflows: { app: WorkflowApp, at: '/workflow', seed: ['workflow'], fails: '讀不到工作流列表。' },
  assets: {
    app: MediaEditorApp,
    at: '/media-editor/asset',
    seed: ['assets', 'mediaEditor'],
    fails: '資源讀不到，請再試一次。',
  },
  favourites: {
    app: MediaEditorApp,
    at: '/media-editor/collection',
    seed: ['assets', 'mediaEditor'],
    fails: '蒐藏庫讀不到，請再試一次。',
  },
  themes: {
    app: MediaEditorApp,
    at: '/media-editor/theme',
    seed: ['mediaEditor'],
    fails: '主題沒有載入。',
  },
  "a card's theme": {
    app: MediaEditorApp,
    at: '/media-editor/image',
    seed: ['mediaEditor'],
    path: themeEndpoints.list.path,
    none: '不套用主題',
    fails: '主題沒有載入。',
  },
  'a project': {
    app: SettingsApp,
    at: `/settings/projects/${PROJECT}/members`,
    seed: ['projects'],
    fails: '載入專案失敗',
  },
  'the designs': {
    app: MediaEditorApp,
    at: '/media-editor/editor',
    seed: ['assets', 'mediaEditor', 'designs'],
    path: editFileEndpoints.list.path,
    press: '設計檔案',
    fails: '讀不到你的設計。',
  },
  'the asset picker': {
    app: MediaEditorApp,
    at: '/media-editor/image',
    seed: ['assets', 'mediaEditor'],
    path: assetEndpoints.list.path,
    press: '選擇圖片',
    fails: '資源讀不到，請再試一次。',
  },
  新增節點: {
    app: WorkflowApp,
    at: `/workflow/${SEEDED_WORKFLOWS.orders}`,
    seed: ['workflow'],
    path: workflowEndpoints.nodeTypes.path,
    press: '新增節點',
    fails: '讀不到節點的種類。',
  },
  新增排程工作: {
    app: AiAgentApp,
    at: '/ai-agent/scheduled-work',
    seed: ['aiAgent'],
    path: scheduledWorkEndpoints.conversations.path,
    press: '新增排程工作',
    fails: '讀不到可以寫入的對話。',
  },
  "a customer's possible managers": {
    app: ConversationApp,
    at: `/conversation/external/${SEEDED_CHATS.facebook}`,
    seed: ['conversation'],
    path: customerEndpoints.managerUsers.path,
    heading: '負責人',
    fails: '讀不到可選的使用者，請再試一次。',
  },
  "an Environment's GitHub account": {
    app: SettingsApp,
    at: '/settings/coding-environment',
    seed: ['coding'],
    path: gitHubEndpoints.ownAccounts.path,
    press: '編輯 書店網站',
    fails: '讀不到你的 GitHub 帳號。',
  },
  'the voice': { app: SettingsApp, at: '/settings/voice', seed: ['speech'], fails: '無法讀取語音清單' },
};

test.each(Object.entries(SCREENS))(
  '%s: a read that is held back and then fails never looks like an empty list, and is repeated when the connection is back',
  async (_name, { none, press, heading, fails, path, ...options }) => {
    // The same filter serves the 503 and the hold, so the reads that are kept waiting are the ones
    // that fail afterwards.
    const reads = { method: 'GET', path, except: '/workspace/api/start-up' };
    let held!: { arrived(): Promise<unknown>; release(): Promise<unknown> };
    let mend!: () => Promise<unknown>;
    const seen = watchForEmptyWords(none);
    const { screen, site, expectError } = await openApp({
      ...options,
      // Both are set up here so that the app's first reads already meet them. A matching read
      // waits until `release` and is then answered with 503. The high `times` keeps repeated reads
      // from slipping past the hold.
      async prepare(practiceSite) {
        mend = await practiceSite.disturb({ ...reads, answer: { status: 503 } });
        held = await practiceSite.hold(reads, { times: 10_000 });
      },
    });
    // Most stores log a read that failed.
    expectError(/./).catch(() => {});
    // A list behind a button may send its request only when it is opened, so the press has to come
    // before the wait for `arrived`.
    if (press) await screen.getByRole('button', { name: press, exact: true }).first().click();
    await held.arrived();
    if (heading) await expect.element(screen.getByRole('heading', { name: heading })).toBeVisible();
    // The read is now under way without an answer, the moment at which an unread list is easily
    // taken for an empty one.
    expect(seen).toEqual([]);

    await held.release();
    await expect.element(screen.getByText(fails).first()).toBeVisible();
    await expect.element(screen.getByRole('button', { name: '再試一次' }).first()).toBeVisible();
    // A failed read leaves no rows either, so the error must not bring an empty text with it.
    expect(seen).toEqual([]);
    // The bell passes a bare main element instead of a component, which brings no h1 to count.
    if (typeof options.app === 'function') expect(mainHeadings()).toHaveLength(1);
    expect(await site.asked()).not.toEqual([]);

    // The answer is repaired before the connection returns, or the repeated read would get 503
    // again.
    await mend();
    // Going offline first makes the return a real change. The test does not press 再試一次, so the app
    // itself has to repeat the read.
    setOnline(false);
    setOnline(true);
    await expect.element(screen.getByText(fails).first()).not.toBeInTheDocument();
  },
);

test.each([
  ['訊息', ConversationApp, '/conversation', 'conversation', '吳思穎'],
  ['AI Agent', AiAgentApp, '/ai-agent', 'aiAgent', ''],
  ['程式開發', CodingApp, '/coding', 'coding', ''],
  ['文件', DocumentApp, '/document', 'document', ''],
] as const)(
  '%s: until the first sync, the lists are shown as being read and not as empty',
  async (_name, app, at, seed, row) => {
    const seen = watchForEmptyWords();
    const { screen, site, store } = await openApp({
      app,
      at,
      seed: [seed],
      prepare: (practiceSite) => practiceSite.sync.pause(),
    });
    // Either sign of reading counts, and `first` keeps the locator to one element when several
    // match.
    const reading = screen.getByTestId('sidebar-skeleton').or(screen.getByText('讀取中…')).first();
    await expect.element(reading).toBeInTheDocument();
    // Reads run one after another, so after these the app has read the empty tables of the local database too.
    await expect.poll(() => store.powerSync()).toBeTruthy();
    for (let read = 0; read < 5; read += 1) await store.powerSync()!.getAll('SELECT id FROM chat_messages');
    // Gives the app time to draw what those reads returned, so a wrong empty text would have been
    // recorded by now.
    await nextFrames();
    await expect.element(reading).toHaveLength(1);
    expect(seen).toEqual([]);
    expect(mainHeadings()).toHaveLength(1);

    // With a `row`, the test waits until its text is visible; without one, until the skeleton is
    // gone.
    await site.sync.resume();
    if (row) await expect.element(screen.getByText(row).first()).toBeVisible();
    else await expect.element(screen.getByTestId('sidebar-skeleton')).not.toBeInTheDocument();
  },
);
