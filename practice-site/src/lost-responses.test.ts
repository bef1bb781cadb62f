/*
 * Runs requests of the client against a practice site whose connection is made to fail, and checks
 * in the site's tables that the effect is there once. `openSite` gives a fresh site with an HTTP
 * client, and `disturb` then either lets the site do the work and drops its response
 * (`loseResponse`) or keeps the request from having an effect (`cut`). A disturbance must be set
 * up after the rows that a test prepares and before the request it should hit; it ends after
 * `times` requests or when the function it returned is called. Counts are taken before the request
 * and compared afterwards, so seeded rows do not matter. One further test holds a response back to
 * check the order of two quick changes.
 */
import { aiConversationEndpoints } from '@velmora/core/ai-agent/requests/ai-conversation-endpoints';
import {
  readTaskBrowserComputer,
  saveTaskBrowserComputer,
  saveTaskMessage,
  saveTaskModelChoice,
  saveTaskEnvironment,
  stopTaskWork,
} from '@velmora/core/ai-agent/requests/task-requests';
import { saveEnvironmentAllowances } from '@velmora/core/ai-agent/environments/allowance-requests';
import {
  createCustomAgent,
  duplicateCustomAgent,
} from '@velmora/core/ai-agent/settings/agents/agent-requests';
import { createMcpServer } from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-requests';
import { createAgentSkill } from '@velmora/core/ai-agent/settings/skills/skill-requests';
import { tokenEndpoints } from '@velmora/core/sign-in/token-endpoints';
import { continueAiConversation } from '@velmora/core/ai-agent/requests/ai-conversation-requests';
import {
  createConversation,
  toggleConversationStar,
} from '@velmora/core/conversation/requests/conversation-requests';
import { scheduledMessageOf } from '@velmora/core/conversation/scheduled/scheduled-message';
import { conversationManagerIds } from '@velmora/core/conversation/list/customer-managers';
import { conversationEndpoints } from '@velmora/core/conversation/requests/conversation-endpoints';
import { updateConversationManagers } from '@velmora/core/conversation/requests/customer-requests';
import { addReaction, removeReaction } from '@velmora/core/conversation/requests/message-requests';
import {
  scheduleMessage,
  sendScheduledMessageNow,
} from '@velmora/core/conversation/scheduled/scheduled-message-requests';
import { createRowMaker } from '@velmora/core/custom-data/row/create-row';
import { saveFieldValues, updateRow } from '@velmora/core/custom-data/row/row-requests';
import { call } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { keepAsset, placeAsset } from '@velmora/core/media-editor/asset/asset-requests';
import { createFavorite, deleteFavorite } from '@velmora/core/media-editor/favorite/favorite-requests';
import { NEW_CANVAS } from '@velmora/core/media-editor/image-editor/canvas-size';
import { createEditFile, deleteEditFile } from '@velmora/core/media-editor/image-editor/edit-file-requests';
import { copySiteWideTheme, createTheme } from '@velmora/core/media-editor/theme/theme-requests';
import { createChannel } from '@velmora/core/settings/chat-channels/channel-requests';
import { addMemoryFact } from '@velmora/core/settings/memory/memory-requests';
import { createProject } from '@velmora/core/settings/new-project-requests';
import { createRole } from '@velmora/core/settings/project/roles/role-requests';
import { createVariable, updateVariable } from '@velmora/core/settings/variables/variable-requests';
import { ownAccountDeletion } from '@velmora/core/settings/account/account-deletion';
import {
  checkPhoneVerifyCode,
  sendPhoneCodeEndpoint,
  sendPhoneVerifyCode,
} from '@velmora/core/verification/verification-requests';
import { makeViewWithTable } from '@velmora/core/table-view/make-view';
import { deleteView } from '@velmora/core/table-view/view-requests';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { NO_FILTERS, readRunList } from '@velmora/core/workflow/run/run-list';
import { retryRun, runNode, startRun } from '@velmora/core/workflow/run/run-requests';
import {
  createWorkflow,
  deleteWorkflow,
  duplicateWorkflow,
  readWorkflow,
  setWorkflowActive,
  updateWorkflow,
} from '@velmora/core/workflow/workflow-requests';
import { openSite } from '@velmora/test-kit/site/open-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { roleSavesTo } from '@velmora/hooks/settings/project/roles/role-writes';
import { QueryClient } from '@tanstack/react-query';
import { describe, expect, test } from 'vitest';
import {
  conversationRecord as aiConversationRecord,
  messageRecord,
} from './features/ai-agent/conversations/records';
import { SEEDED_AI } from './features/ai-agent/seed/seeded-conversations';
import { conversationRecord } from './features/conversation/records';
import { SEEDED_CHATS as CHATS } from './features/conversation/seed/seeded-chats';
import { SEEDED_ROWS, SEEDED_TABLES, SEEDED_VIEWS } from './features/custom-data/seed/seeded-tables';
import { SEEDED_PROJECTS } from './features/people/seeded-projects';
import { PRACTICE_CODE } from './features/verification/feature';
import { SEEDED_WORKFLOWS } from './features/workflow/seed/seeded-workflows';
import type { PracticeSite } from './practice-site';

/**
 * Starts with `allow_commands` 0, so the allowance case can tell its change to 1 from the initial
 * state.
 */
const folder = { id: 'folder', user_id: 'lin', kind: 'local', name: '書', allow_commands: 0 };
/**
 * The first test counts themes by this name, so no seeded theme may bear it.
 */
const THEME = { name: '海', prompt: '', model: '', aspect_ratio: '', quality: '', images: [] };
/**
 * Goes through the bare `call`, so this case covers the endpoint's own declaration;
 * `setWorkflowActive` has its case in the next test.
 */
const wanted = { params: { id: SEEDED_WORKFLOWS.newsletter }, body: { is_active: true } };

/** What each request changes, and how the tables show that it was done exactly once. */
test.each<
  [
    string,
    (http: HttpClient, tables: PracticeSite['tables']) => Promise<unknown>,
    (tables: PracticeSite['tables']) => unknown,
  ]
>([
  [
    'an allowance',
    (http) => saveEnvironmentAllowances(http, 'folder', { allowCommands: true }),
    ({ work_folders }) => work_folders.get('folder')?.allow_commands === 1,
  ],
  [
    "a workflow's switch",
    (http) => call(http, workflowEndpoints.switchActive, wanted),
    ({ workflows }) => workflows.get(SEEDED_WORKFLOWS.newsletter)?.isActive,
  ],
  [
    "a task's model",
    (http) => saveTaskModelChoice(http, SEEDED_AI.task, { thinking_level: 'low' }),
    ({ ai_conversations }) => ai_conversations.get(SEEDED_AI.task)?.thinking_level === 'low',
  ],
  [
    "a task's Browser Computer",
    (http) => saveTaskBrowserComputer(http, SEEDED_AI.task, 'desk'),
    ({ ai_conversations }) => ai_conversations.get(SEEDED_AI.task)?.browser_computer_id === 'desk',
  ],
  [
    'a new theme',
    (http) => createTheme(http, THEME),
    ({ imageThemes }) => imageThemes.where({ name: THEME.name }).length === 1,
  ],
  [
    "an asset's favourite",
    (http) => placeAsset(http, 'asset-dawn', 'favorite-ideas'),
    ({ assets }) => assets.get('asset-dawn')?.favoriteId === 'favorite-ideas',
  ],
  [
    'a message of a task',
    (http, { ai_messages }) => {
      // The message is looked up under the id that the client chose as `clientId`, which is what
      // lets a lost response be told from a lost request. The `!` relies on the site having stored
      // the row by the time this runs.
      const findSent = async () => messageRecord(ai_messages.get('mine')!);
      return saveTaskMessage(http, SEEDED_AI.task, { content: '繼續', clientId: 'mine', findSent });
    },
    ({ ai_messages }) => ai_messages.where({ content: '繼續' }).length === 1,
  ],
  [
    'the stop of a task',
    (http) => stopTaskWork(http, SEEDED_AI.task),
    ({ ai_conversations }) => ai_conversations.get(SEEDED_AI.task)?.task_paused_reason === 'stopped',
  ],
  [
    'a star, which the site can only flip',
    (http) => toggleConversationStar(http, CHATS.withWu, false),
    ({ chat_conversation_participants }) =>
      chat_conversation_participants.find({ conversation_id: CHATS.withWu, participant_id: 'lin' })
        ?.is_starred === 0,
  ],
])('a request whose response was lost is done once: %s', async (_, request, isDone) => {
  // The cases name the ids `folder` and `desk`, so these two rows are added next to the seeds.
  const { site, http } = await openSite({
    seeds: ['aiAgent', 'conversation', 'mediaEditor', 'workflow'],
    data: { work_folders: [folder], computers: [{ id: 'desk', user_id: 'lin', name: '工作室的電腦' }] },
  });
  // One response is lost, and whatever the client sends afterwards is answered. A client that
  // simply repeated its request would fail the star case, because two flips leave the star as it
  // was.
  site.disturb({ loseResponse: true, times: 1 });
  // A failure can show itself in two ways: a rejection, which the `await` turns into a failed
  // test, or a resolved result with `ok: false`, which the matcher catches.
  expect(await request(http, site.tables)).not.toMatchObject({ ok: false });
  // Truthy rather than `true`, because a case may hand back a column as it is, such as `isActive`.
  expect(isDone(site.tables)).toBeTruthy();
});

// These changes all set a value or delete something, so their outcome can be read from the site
// afterwards. That is what allows the client to call them done without a response to the write
// itself.
test.each<[string, (http: HttpClient, site: PracticeSite) => Promise<unknown>]>([
  ["a row's title", (http) => updateRow(http, SEEDED_ROWS.tidalZone, { title: '潮水' })],
  [
    "a row's value",
    (http, { tables }) => {
      // Values are saved under the id of their field, so the price column is first found by its
      // name; the request then carries 420 under that id.
      const { fields } = tables.customTables.get(SEEDED_TABLES.books)!;
      const price = fields.find(({ name }) => name === '定價')!;
      return saveFieldValues(http, SEEDED_ROWS.tidalZone, { [price.id]: 420 });
    },
  ],
  ['an asset that becomes permanent', (http) => keepAsset(http, 'asset-tea')],
  ['a deleted favourite', (http) => deleteFavorite(http, 'favorite-ideas')],
  ['a deleted design', (http) => deleteEditFile(http, 'design-mountains')],
  ['a deleted board', (http) => deleteView(http, 'board', SEEDED_VIEWS.picks)],
  ["a workflow's name", (http) => updateWorkflow(http, SEEDED_WORKFLOWS.newsletter, { name: '晨報' })],
  ["a workflow's switch", (http) => setWorkflowActive(http, SEEDED_WORKFLOWS.newsletter, true)],
  ['a deleted workflow', (http) => deleteWorkflow(http, SEEDED_WORKFLOWS.newsletter)],
])('a change counts as made if the site has it, even if no response came at all: %s', async (_, change) => {
  const { site, http } = await openSite({ seeds: ['customData', 'designs', 'workflow'] });
  // Without `times` the cut hits every request until `stop` is called, so the client's own repeats
  // and checks fail as well.
  const stop = site.disturb({ cut: true });
  // To the client, a cut request looks like one whose response was lost, so the error must say
  // that the change may have been made, although here it was not.
  await expect(change(http, site)).rejects.toSatisfy(mayHaveBeenDone);
  stop();
  // From here on no write gets a response, however often it is sent, while reads are answered. The
  // change can therefore succeed only if the client reads the site and finds its change there.
  site.disturb({ picks: (method) => method !== 'GET', loseResponse: true });
  // The `await` is the check: a rejection would fail the test.
  await change(http, site);
});

/** Each request creates or changes something in a table, whose count of such things must have grown by one. */
test.each<[string, (http: HttpClient) => Promise<unknown>, (tables: PracticeSite['tables']) => unknown[]]>([
  [
    'a row',
    (http) => createRowMaker(http)(SEEDED_TABLES.books, { kind: 'board', id: SEEDED_VIEWS.picks }),
    ({ customRows }) => customRows.where({ tableId: SEEDED_TABLES.books }),
  ],
  [
    'a view with its table',
    (http) => makeViewWithTable(http, 'board', { name: '點子', place: 'private' }),
    ({ customTables }) => customTables.all(),
  ],
])('after a gap in the connection, there is exactly one new thing: %s', async (_, create, all) => {
  // With `loseResponse` the thing exists after the first POST and must be found; with `cut` it
  // does not exist and must be sent again. Each round has its own site, so the first cannot help
  // the second.
  for (const trouble of [{ loseResponse: true }, { cut: true }]) {
    const { site, http } = await openSite({ seeds: ['customData'] });
    const before = all(site.tables).length;
    // The first reads that check whether the thing was created get no response either.
    let asked = 0;
    let isLost = false;
    // The first POST sets `isLost`, which then stays set. Requests before it leave `asked` at 0
    // and pass; the POST counts as 1, the next two requests of whatever method as 2 and 3, and the
    // fourth gives 4 <= 3, so it passes again. The order of the operands matters: counting first
    // would use up the three on earlier reads.
    site.disturb({ ...trouble, picks: (method) => (isLost ||= method === 'POST') && ++asked <= 3 });
    await create(http);
    // One more than before rules out both a missing thing and a second one made by a repeat.
    expect(all(site.tables)).toHaveLength(before + 1);
  }
});

test('an imported row without a title is not taken for the new row whose request was cut', async () => {
  const { site, http } = await openSite({ seeds: ['customData'] });
  // Its empty title makes this row look like a new one, but it is an hour old.
  const imported = { title: '', createdAt: site.ago(60), updatedAt: site.ago(60) };
  const { tableId, viewIds, rowIds } = site.services.customData.makeTable({
    name: '匯入',
    fields: {},
    rows: [imported],
    views: ['dataset'],
  });
  // The request is cut before the site makes a row, so the imported row is the only candidate when
  // the client looks for its own.
  site.disturb({ method: 'POST', cut: true, times: 1 });
  const made = await createRowMaker(http)(tableId, { kind: 'dataset', id: viewIds.dataset! });
  // Taking the imported row for the new one would send the person to somebody's existing data, so
  // the id that comes back must belong to another row.
  expect(rowIds).not.toContain(made.id);
});

test.each<
  [
    string,
    (http: HttpClient, tables: PracticeSite['tables']) => Promise<unknown>,
    'customTables' | 'designs' | 'customAgents',
  ]
>([
  [
    'a view with its table',
    (http) => makeViewWithTable(http, 'board', { name: '點子', place: 'private' }),
    'customTables',
  ],
  [
    'a design',
    (http) => createEditFile(http, { name: '海報', editor_data: { canvas: NEW_CANVAS, layers: [] } }),
    'designs',
  ],
  [
    'a copied agent',
    (http, { customAgents }) => duplicateCustomAgent(http, customAgents.all()[0]!.id),
    'customAgents',
  ],
])('a press in a short gap of the connection makes it once: %s', async (_, create, table) => {
  // The cut names no method and so hits the first request of the press, whichever it is. The lost
  // response waits for the first POST, after which the site already has the new thing.
  for (const trouble of [{ cut: true }, { method: 'POST', loseResponse: true }]) {
    const { site, http } = await openSite({ seeds: ['customData', 'designs', 'custom-agents'] });
    const before = site.tables[table].all().length;
    // Only one request is hit, so the press must recover by itself: `create` is called once and
    // has to resolve.
    site.disturb({ ...trouble, times: 1 });
    await create(http, site.tables);
    expect(site.tables[table].all()).toHaveLength(before + 1);
  }
});

const { byHand, orders, newsletter } = SEEDED_WORKFLOWS;
/**
 * A run is started from a node given by name, so the name is read from the workflow's graph. In
 * the runs below this read comes before the first POST and so is not disturbed at the first press.
 * Both `!` rely on the seeded workflow having a graph with a manual trigger.
 */
const triggerOf = async (http: HttpClient) =>
  (await readWorkflow(http, byHand)).graph!.nodes.find(({ type }) => type === 'manualTrigger')!.name;

// The second entry names the table whose rows are counted; it also decides below whether the
// request may fail at all.
test.each<[string, 'workflows' | 'workflowRuns', (http: HttpClient) => Promise<unknown>]>([
  ['a workflow', 'workflows', (http) => createWorkflow(http, { name: '晨報' })],
  ['a copy', 'workflows', (http) => duplicateWorkflow(http, { id: orders, name: '每日訂單整理' })],
  ['a run', 'workflowRuns', async (http) => startRun(http, byHand, await triggerOf(http))],
  ['a run of one node', 'workflowRuns', async (http) => runNode(http, byHand, await triggerOf(http))],
  [
    'a retry',
    'workflowRuns',
    async (http) => {
      // The retry needs a failed run, so the seeded newsletter must have at least one; the last in
      // the list's order is taken.
      const { runs } = await readRunList(http, newsletter, NO_FILTERS);
      return retryRun(
        http,
        runs.findLast(({ status }) => status === 'failed')!,
      );
    },
  ],
])('%s is never there twice after a gap in the connection', async (_, table, start) => {
  for (const trouble of [{ loseResponse: true }, { cut: true }]) {
    const { site, http } = await openSite({ seeds: ['workflowRuns'] });
    const count = () => site.tables[table].all().length;
    const before = count();
    let asked = 0;
    let isLost = false;
    // The first POST and the two requests after it are hit, so the client's first attempts to find
    // out what happened fail too.
    site.disturb({ ...trouble, picks: (method) => (isLost ||= method === 'POST') && ++asked <= 3 });
    // An error is turned into a value here, because for a run it is an allowed outcome that the
    // next lines look at.
    const failure = await start(http).catch((error: unknown) => error);
    // Three things are required of a failure: it concerns a run and not a workflow, it says that
    // the request may have been done, and the site has no new run. With `loseResponse` the run
    // would already be counted, so in practice only a cut request may fail here.
    if (failure instanceof Error) {
      // A run may send mails, so it is only sent again if the person presses again.
      expect([table, mayHaveBeenDone(failure), count()]).toEqual(['workflowRuns', true, before]);
      await start(http);
    }
    // Holds on both ways through: one press that recovered by itself, or a failed press and a
    // second one.
    expect(count()).toBe(before + 1);
  }
});

test('a phone code is sent once, and checking it succeeds although the response was lost', async () => {
  const { site, http } = await openSite({ as: 'new' });
  const lose = () => site.disturb({ loseResponse: true, times: 1 });
  lose();
  // The loss is reported instead of being repaired, since a repeat would send the person another
  // code.
  await expect(sendPhoneVerifyCode(http, '+886912345678')).rejects.toSatisfy(mayHaveBeenDone);
  // Proves that the client did not repeat the request by itself; the rejection alone would not
  // show it.
  expect(site.askedFor(sendPhoneCodeEndpoint)).toHaveLength(1);
  lose();
  // Unlike the sending, the check must come out as a success, although its response was lost in
  // the same way.
  expect(await checkPhoneVerifyCode(http, PRACTICE_CODE)).toMatchObject({ success: true });
  // The site's own row shows that the number was confirmed and that the person is no longer asked
  // for it.
  expect(site.tables.people.get('new')).toMatchObject({
    phone: '+886912345678',
    phoneVerificationRequired: false,
  });
});

describe('deleting an account', () => {
  // Opens a site and signs in the person who is to be deleted. `send` can replace the `fetch` of
  // the client, so a test can change what goes over the wire.
  async function openAccount(send?: typeof fetch) {
    const { site } = await openSite();
    const { http } = await signInOn(site, 'new', send);
    // Read now, because the row is gone once the deletion has succeeded, and `remove` may be
    // called again after that.
    const { email } = site.tables.people.get('new')!;
    const isGone = () => site.tables.people.get('new') === undefined;
    // Made once for each account, so a second call of `remove` goes through the same deletion, as
    // a second press would.
    const removeAs = ownAccountDeletion(http);
    return { site, isGone, remove: () => removeAs(email) };
  }

  test('succeeds although the response was lost, and asks for no new token', async () => {
    const { site, isGone, remove } = await openAccount();
    site.disturb({ method: 'DELETE', loseResponse: true, times: 1 });
    await remove();
    // The empty list means that no token was asked for. A token request would be pointless for a
    // person who no longer exists, and its failure could hide that the deletion succeeded.
    expect([isGone(), site.askedFor(tokenEndpoints.issue)]).toEqual([true, []]);
  });

  test('succeeds if the browser has sent the request twice', async () => {
    const { site, isGone, remove } = await openAccount(async (...request) => {
      // The first DELETE is carried out and its response dropped, so the client sees only the
      // answer to the second, which meets an account that is already gone. Other requests go out
      // once.
      if (request[1]?.method === 'DELETE') await fetch(...request);
      return fetch(...request);
    });
    await remove();
    expect([isGone(), site.askedFor(tokenEndpoints.issue)]).toEqual([true, []]);
  });

  test('ends the sign-ins on other devices too', async () => {
    const { site, remove } = await openAccount();
    // Signs in straight at the site under another client id, so the client that deletes the
    // account knows nothing of this sign-in.
    const { refresh_token: refreshToken } = site.tokens.signIn('new', 'velmora-phone');
    await remove();
    // Null means that the refresh token is no longer accepted, so the other device cannot get a
    // new access token.
    expect(site.tokens.renew({ refreshToken, clientId: 'velmora-phone' })).toBeNull();
  });

  test('has succeeded by the next press if no response came at all', async () => {
    const { site, isGone, remove } = await openAccount();
    // Only the read before the deletion gets a response.
    let asked = 0;
    // The first request gives 1 > 1, which is false, so it is answered; from the second on, each
    // response is lost until `end` is called.
    const end = site.disturb({ loseResponse: true, picks: () => ++asked > 1 });
    await expect(remove()).rejects.toThrow();
    // The site did carry out the deletion, so the rejection above says only that the client could
    // not learn of it.
    expect(isGone()).toBe(true);
    end();
    // The second press meets an account that is gone and must resolve; a rejection would tell the
    // person that the deletion had failed.
    await remove();
  });
});

// The `as const` keeps the column names as literal types, so that `column` can index the row in
// the last check.
test.each([
  [
    'thinking_level',
    'low',
    'high',
    (http: HttpClient, thinking_level: string) =>
      saveTaskModelChoice(http, SEEDED_AI.task, { thinking_level }),
  ],
  [
    'work_folder_id',
    'folder',
    'other',
    (http: HttpClient, id: string) => saveTaskEnvironment(http, SEEDED_AI.task, id),
  ],
] as const)("the second of two quick picks of a task's %s counts", async (column, first, second, pick) => {
  // The second folder is a copy under the id `other`, so both picks of a folder name one that
  // exists.
  const { site, http } = await openSite({
    seeds: ['aiAgent'],
    data: { work_folders: [folder, { ...folder, id: 'other' }] },
  });
  // Keeps the update at the site unanswered, which leaves time for the second pick to overtake it
  // if the client would let it.
  const held = site.hold(aiConversationEndpoints.update);
  // Both are started without waiting in between, as by a person who clicks twice.
  const picks = [pick(http, first), pick(http, second)];
  await held.arrived();
  // When the site has answered this later request, it would also have received the second pick, if that did not wait
  // for the first.
  await readTaskBrowserComputer(http, SEEDED_AI.task);
  held.release();
  expect(await Promise.all(picks)).toMatchObject([{ ok: true }, { ok: true }]);
  // With `low` and then `high`, the row must end at `high`. If both were under way at once, the
  // site could finish the first one last and keep `low`.
  expect(site.tables.ai_conversations.get(SEEDED_AI.task)?.[column]).toBe(second);
});

const MCP_SERVER = {
  url: 'https://tools.example',
  token: null,
  timeout: 30,
  tool_name_prefix: true,
  enabled: true,
  headers: null,
};

/** Each of these lists tells what is in it, so a create whose response was lost is looked for there. */
test.each<
  [string, 'customAgents' | 'agentSkills' | 'mcpServers', (http: HttpClient) => Promise<{ id: string }>]
>([
  [
    'agent',
    'customAgents',
    (http) => createCustomAgent(http, { name: '估價', place: SEEDED_PROJECTS.atrium }),
  ],
  [
    'skill',
    'agentSkills',
    (http) =>
      createAgentSkill(http, {
        key: 'quote',
        label: '估價',
        description: '估價',
        prompt: '估價',
        grants: [],
      }),
  ],
  ['MCP server', 'mcpServers', (http) => createMcpServer(http, { ...MCP_SERVER, name: '估價', grants: [] })],
])(
  'a new %s is there once, also if the connection was lost before and after the site has made it',
  async (_, table, create) => {
    // One site serves both rounds, unlike in the tests above, which is why each round has to clear
    // away what it made.
    const { site, http } = await openSite();
    for (const trouble of [{ loseResponse: true }, { cut: true }]) {
      const before = site.tables[table].all().length;
      site.disturb({ method: 'POST', ...trouble, times: 1 });
      const { id } = await create(http);
      // The count alone would not show that the client returned the right thing, so the id it
      // gives must also be that of a row on the site.
      expect([site.tables[table].get(id) !== undefined, site.tables[table].all().length]).toEqual([
        true,
        before + 1,
      ]);
      // The next round creates a thing of the same name. If this one stayed, the search after a
      // lost request could find it and take it for the new one.
      site.tables[table].remove(id);
    }
  },
);

const { atrium } = SEEDED_PROJECTS;

/**
 * Each of these things is made from a form. The reads before and after its request get no response either while the
 * connection is lost.
 */
test.each<[string, keyof PracticeSite['tables'], (http: HttpClient) => Promise<unknown>]>([
  ['role', 'projectRoles', (http) => createRole(http, atrium, { name: '會計', capabilities: [] })],
  ['project', 'projects', (http) => createProject(http, '港邊')],
  ['variable', 'variables', (http) => createVariable(http, { place: 'private', name: 'RATE', value: '5' })],
  [
    'chat channel',
    'chatChannels',
    (http) => createChannel(http, { type: 'line', project_id: null, name: '店', is_active: true }),
  ],
  ['fact of the memory', 'memoryFacts', (http) => addMemoryFact(http, '報價含稅')],
  ['favourite', 'assetFavorites', (http) => createFavorite(http, { name: '點子' })],
  ['theme', 'imageThemes', (http) => createTheme(http, THEME)],
  ['copy of a theme', 'imageThemes', (http) => copySiteWideTheme(http, 'theme-product')],
  ['workflow', 'workflows', (http) => createWorkflow(http, { name: '晨報' })],
])('a new %s is there once after a gap in the connection', async (_, table, create) => {
  // The gap starts either at the first read or at the first POST. Together with the two kinds of
  // trouble that makes four rounds for each case, each on a site of its own.
  for (const from of ['GET', 'POST']) {
    for (const trouble of [{ loseResponse: true }, { cut: true }]) {
      const { site, http } = await openSite({ seeds: ['mediaEditor', 'projects'] });
      const before = site.tables[table].all().length;
      let asked = 0;
      let isLost = false;
      // The gap lasts four requests from the first one of the method `from`. When it starts at a
      // read, a POST that follows within these four is hit as well; the fifth request gets
      // through.
      site.disturb({ ...trouble, picks: (method) => (isLost ||= method === from) && ++asked <= 4 });
      await create(http);
      expect(site.tables[table].all()).toHaveLength(before + 1);
    }
  }
});

test.each<[string, 'projectRoles' | 'memoryFacts', (http: HttpClient, text: string) => Promise<unknown>]>([
  ['role', 'projectRoles', (http, name) => createRole(http, atrium, { name, capabilities: [] })],
  ['fact', 'memoryFacts', addMemoryFact],
])('a new %s is there once, also on a site that keeps the blanks at its ends', async (_, table, create) => {
  const { site, http } = await openSite({ seeds: ['projects'] });
  const before = site.tables[table].all().length;
  site.disturb({ method: 'POST', loseResponse: true, times: 1 });
  // This disturbance disturbs nothing, as `picks` returns false; it serves as a hook that runs at
  // requests. At the POST there is no new row yet, and a later request, such as the client's
  // search, finds the row and puts the blanks back.
  site.disturb({
    picks() {
      // `all()` gives rows in the order in which they were added, and a patched row keeps its
      // place, so what follows the first `before` rows is new.
      for (const { id } of site.tables[table].all().slice(before))
        site.tables[table].patch(id, table === 'memoryFacts' ? { text: ' 會計 ' } : { name: ' 會計 ' });
      return false;
    },
  });
  await create(http, ' 會計 ');
  // The client must know its own thing by a name or text with blanks around it; otherwise it would
  // send the request again and make a second one.
  expect(site.tables[table].all()).toHaveLength(before + 1);
});

test('if the response to the first save of a new role was lost, the next save changes that role and makes no second one', async () => {
  const { site, http } = await openSite({ seeds: ['projects'] });
  // Both saves go through this one function and pass the same `roleId`, as a form does that has
  // not learned the id of the new role.
  const save = roleSavesTo({ http, cache: new QueryClient(), projectId: atrium });
  const saveName = (name: string) =>
    save({
      roleId: '',
      patch: { name },
      nameBefore: '',
      changedCapabilities: [],
      drafts: { name, capabilities: [] },
    });
  const before = site.tables.projectRoles.all().length;
  let isLost = false;
  // Without `times`, everything from the first POST on stays unanswered until `end`. The client
  // can neither confirm the role nor find it, so the first save has to fail.
  const end = site.disturb({ loseResponse: true, picks: (method) => (isLost ||= method === 'POST') });
  await expect(saveName('會')).rejects.toSatisfy(mayHaveBeenDone);
  end();
  // The name has grown from one character to two since the first save, so the role cannot be found
  // by the name that is saved now.
  expect(await saveName('會計')).toMatchObject({ name: '會計' });
  expect(site.tables.projectRoles.all()).toHaveLength(before + 1);
});

test('after a lost response, reactions, scheduled messages and the managers of a customer chat are as the person has left them', async () => {
  const { site, http } = await openSite({ seeds: ['conversation'] });
  const { tables } = site;
  // Covers one request, so it is called again before each step that should lose a response.
  const lose = () => site.disturb({ loseResponse: true, times: 1 });
  const message = tables.chat_messages.find({ conversation_id: CHATS.withWu })!;
  const mine = { message_id: message.id, emoji: '🎉' };
  lose();
  await addReaction(http, message.id, mine.emoji);
  expect(tables.chat_message_reactions.where(mine)).toHaveLength(1);
  lose();
  // Stands in for the device's own rows: the client asks it whether the removal has arrived.
  const isGone = async () => tables.chat_message_reactions.where(mine).length === 0;
  expect(await removeReaction(http, message.id, mine.emoji, isGone)).toMatchObject({ ok: true });
  expect(await isGone()).toBe(true);

  await scheduleMessage(http, CHATS.withWu, { content: '早', sendAt: IN_A_DAY });
  const { id } = tables.chat_scheduled_messages.find({ content: '早' })!;
  lose();
  // A scheduled message leaves its table once it is sent, so its absence tells the client that the
  // lost request was done.
  await sendScheduledMessageNow(http, id, async () => tables.chat_scheduled_messages.get(id) === undefined);
  // Exactly one, because a repeat of the request would have sent the text to the chat twice.
  expect(tables.chat_messages.where({ content: '早' })).toHaveLength(1);

  lose();
  // Both updates start from the same old list. The first adds `wu` and the second adds `chen`,
  // without knowing of `wu`. As the result must have all three, an update may apply only its
  // difference to `before`; writing the whole list would drop `wu`.
  const before = ['lin'];
  await updateConversationManagers(http, CHATS.line, { before, changed: ['lin', 'wu'] });
  await updateConversationManagers(http, CHATS.line, { before, changed: ['lin', 'chen'] });
  const { data } = await call(http, conversationEndpoints.read, { params: { conversationId: CHATS.line } });
  expect(conversationManagerIds(data).toSorted()).toEqual(['chen', 'lin', 'wu']);
});

test('if the response to the save of a variable was lost, its new version does not count as a change by somebody else', async () => {
  const { site, http } = await openSite({ seeds: ['variables'] });
  const address = `${site.address}/variable/api/variables/shop-name`;
  // The variable as the form opened it, at version 0. Both saves below are given this same object.
  const opened = { address, name: 'shopName', value: '港邊書店', placeLabel: '', version: '0' };
  site.disturb({ method: 'PATCH', loseResponse: true, times: 1 });
  // The site has the new value and a new version when the response is lost, so a plain repeat
  // would meet a version that is no longer 0. The client must see that the change is its own.
  await updateVariable(http, opened, { name: 'shopName', value: '山上書店' });
  expect(site.tables.variables.get('shop-name')).toMatchObject({ value: '山上書店' });
  // Still starts from version 0, but asks for something the site does not have: another name with
  // the old value. This is a real conflict and must come through as a 409.
  const late = updateVariable(http, opened, { name: 'shop', value: opened.value });
  await expect(late).rejects.toMatchObject({ status: 409 });
});

/**
 * 86,400,000 ms are 24 hours. Tests above use this constant inside their callbacks, which run
 * after the module has loaded; a use in the tables of cases above this line, outside a function,
 * would throw.
 */
const IN_A_DAY = new Date(Date.now() + 86_400_000).toISOString();

/** The program finds each of these only among its synced rows. In this test, the device has every row at once. */
test.each<[string, (http: HttpClient, site: PracticeSite) => Promise<unknown>, keyof PracticeSite['tables']]>(
  [
    [
      'a group',
      (http, { tables }) =>
        createConversation(http, { type: 'internal', participantIds: ['wu'], isGroup: true }, async () =>
          tables.chat_conversations.all().map(({ id }) => conversationRecord(tables, id, 'lin')),
        ),
      'chat_conversations',
    ],
    [
      'a scheduled message',
      (http, { tables }) =>
        scheduleMessage(http, CHATS.withWu, { content: '早', sendAt: IN_A_DAY }, async () =>
          tables.chat_scheduled_messages.all().flatMap(
            (row) =>
              scheduledMessageOf({
                ...row,
                conversationId: row.conversation_id,
                parentId: row.parent_id,
                sendAt: row.send_at,
              }) ?? [],
          ),
        ),
      'chat_scheduled_messages',
    ],
    [
      'a conversation that continues another one',
      (http, { tables }) => {
        // Continuing needs a message of the AI as its starting point, so the seeded conversation
        // must have one. The look-up below then finds the new conversation by the one it came
        // from.
        const { id } = tables.ai_messages.find({ conversation_id: SEEDED_AI.budget, sender_type: 'ai' })!;
        return continueAiConversation(http, { id, conversation_id: SEEDED_AI.budget }, async () =>
          tables.ai_conversations
            .where({ source_conversation_id: SEEDED_AI.budget })
            .map((row) => aiConversationRecord(tables, row.id)),
        );
      },
      'ai_conversations',
    ],
  ],
)('%s is made once, and if nothing arrived, only when the person presses again', async (_, make, table) => {
  const { site, http } = await openSite({ seeds: ['aiAgent', 'conversation'] });
  const count = () => site.tables[table].all().length;
  const before = count();
  site.disturb({ method: 'POST', loseResponse: true, times: 1 });
  // The site has made the thing, so the client must find it through the look-up and resolve
  // without sending again.
  await make(http, site);
  expect(count()).toBe(before + 1);

  site.disturb({ method: 'POST', cut: true, times: 1 });
  // The look-up still returns the thing from the first step, which has the same content. The
  // rejection shows that it is not mistaken for the one whose request was cut.
  await expect(make(http, site)).rejects.toSatisfy(mayHaveBeenDone);
  // Nothing was sent again in the background: a row missing on the device may simply not have
  // arrived yet, so a repeat could make a second one.
  expect(count()).toBe(before + 1);
  // The new press is the person's own decision and reaches the site, which brings the total to
  // two.
  await make(http, site);
  expect(count()).toBe(before + 2);
});
