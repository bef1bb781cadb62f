/*
 * Checks that two windows changing parts of the same thing both keep their changes, even when the
 * answer to the first window's save is lost. Each row of the table prepares a thing on the
 * practice site and returns two saves that start from the same opened state, a way to read the
 * result, and what it must hold. The test at the end runs `first` through a client whose first
 * write reaches the site, lets `second` save, and only then fails that write like a broken
 * connection. `first` must recover without undoing what `second` saved.
 */
import { environmentEditOf, saveEnvironment } from '@velmora/core/ai-agent/environments/environment-edit';
import { agentDraftOf, agentSavePayload } from '@velmora/core/ai-agent/settings/agents/agent-draft';
import { createCustomAgent, readCustomAgent } from '@velmora/core/ai-agent/settings/agents/agent-requests';
import { saveAgent } from '@velmora/core/ai-agent/settings/agents/save-agent';
import { mcpServerBoxesOf } from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-boxes';
import {
  createMcpServer,
  readMcpServers,
} from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-requests';
import { saveMcpServer } from '@velmora/core/ai-agent/settings/mcp-servers/save-mcp-server';
import {
  createAgentSkill,
  readAgentSkills,
  updateAgentSkill,
} from '@velmora/core/ai-agent/settings/skills/skill-requests';
import { createFieldsOverNewest } from '@velmora/core/custom-table/field-editor/field-list-over-newest';
import { fieldListPiece } from '@velmora/core/custom-table/field-editor/field-list';
import { tableEndpoints } from '@velmora/core/custom-table/table/table-endpoints';
import { readTable } from '@velmora/core/custom-table/table/table-requests';
import { columnOrderOf, tokenOf } from '@velmora/core/dataset/columns/column-order';
import { call } from '@velmora/core/http/endpoint';
import { type StyleTheme, styleThemeOf } from '@velmora/core/media-editor/theme/style-theme';
import { readThemeRows } from '@velmora/core/media-editor/theme/theme-requests';
import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import {
  permissionReadsAt,
  readPermissions,
  savePermissions,
} from '@velmora/core/permission/permission-requests';
import { readViews, saveDatasetViewColumns, saveViewOrder } from '@velmora/core/table-view/view-requests';
import { createFieldListStore } from '@velmora/hooks/custom-table/field-editor/field-list-store';
import { createThemeSync, THEME_SAVE_WAIT_MS } from '@velmora/hooks/media-editor/theme/theme-sync';
import { createPermissionDraftStore } from '@velmora/hooks/permission/permission-draft-store';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { conversationManagerIds } from '@velmora/core/conversation/list/customer-managers';
import { readConversation } from '@velmora/core/conversation/requests/conversation-requests';
import { updateConversationManagers } from '@velmora/core/conversation/requests/customer-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { ListAddress } from '@velmora/core/list-table/list-requests';
import { readListRows } from '@velmora/core/list-table/look-in-list-table';
import { channelChangePayloadOf, channelDraftOf } from '@velmora/core/settings/chat-channels/channel-draft';
import {
  CHAT_CHANNEL_LIST_ADDRESS,
  createChannel,
  readChannel,
  updateChannel,
} from '@velmora/core/settings/chat-channels/channel-requests';
import {
  readAiAgentProjectSettings,
  updateAiAgentProjectSettings,
} from '@velmora/core/settings/project/ai-agent/ai-agent-settings';
import { readMembers, setMemberRoles } from '@velmora/core/settings/project/members/member-requests';
import {
  readProjectProfile,
  updateProjectProfile,
} from '@velmora/core/settings/project/profile/profile-requests';
import { variableDialogOf } from '@velmora/core/settings/variables/variable-draft';
import { updateVariable, VARIABLE_LIST_ADDRESS } from '@velmora/core/settings/variables/variable-requests';
import {
  readProjectSettings,
  saveProjectSettings,
  saveWorkflowSettings,
} from '@velmora/core/workflow/settings/settings-requests';
import { readWorkflow } from '@velmora/core/workflow/workflow-requests';
import { openSite } from '@velmora/test-kit/site/open-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { expect, test } from 'vitest';
import { SEEDED_CHATS } from './features/conversation/seed/seeded-chats';
import { credentialRights } from './features/credentials/credential-kind';
import { rowRights } from './features/custom-data/row-rights';
import { SEEDED_ROWS, SEEDED_TABLES, SEEDED_VIEWS } from './features/custom-data/seed/seeded-tables';
import { tableRights } from './features/custom-table/table-rights';
import { pageRights } from './features/document/page-rights';
import { SEEDED_PAGES } from './features/document/seed/seeded-pages';
import type { Site } from './kit/site';
import { MARKET } from './features/projects/seed';
import { workflowRights } from './features/workflow/workflow-kind';
import { SEEDED_WORKFLOWS } from './features/workflow/seed/seeded-workflows';

/** A form or a list that is open in two windows. Each save changes another part of it. */
interface Opened {
  /**
   * Gets the client that loses the answer to its first write, so this save has to resolve in spite
   * of one failed request.
   */
  first(http: HttpClient): Promise<unknown>;
  /**
   * Runs in the middle of `first`, after the site has handled that write, and through the ordinary
   * client.
   */
  second(http: HttpClient): Promise<unknown>;
  read(): Promise<object>;
  /**
   * Compared with `toMatchObject`: an object may name just the fields that matter, but an array
   * must agree in length and order. That is why several cases sort what they read.
   */
  both: object;
}

const PRIVATE = { grants: [] };

/** The 權限 of a thing that others see too. Each window adds somebody. */
const grantsOf =
  (
    seeded: string,
    rights: { addressFor(site: Site, personId: string, id: string): string | null },
    more: { follows?: boolean } = {},
  ) =>
  async (http: HttpClient, site: Site): Promise<Opened> => {
    const address = rights.addressFor(site, 'lin', seeded)!;
    // Loads the draft and adds the person while the case is being opened, so both windows start
    // from the grants before either save. Only the returned function sends anything. `load` has to
    // come first, because the word for the new grant is taken from the options that the draft then
    // holds.
    const adding = async (id: string) => {
      const draft = createPermissionDraftStore(permissionReadsAt(http, address)).getState;
      await draft().load();
      draft().add({ kind: MEMBER_KIND, id, name: id, words: [draft().permissionOptions[0]!.value] });
      return (client: HttpClient) =>
        savePermissions(client, address, { ...draft().fieldsOverNewest(), ...more });
    };
    return {
      first: await adding('huang'),
      second: await adding('wu'),
      // Gives just the ids. `arrayContaining` then accepts grants that the seeded thing already
      // had, in any order, as long as both added people are among them.
      async read() {
        const { grants } = await readPermissions(http, address);
        return grants.map(({ id }) => id);
      },
      both: expect.arrayContaining(['huang', 'wu']) as object,
    };
  };

/**
 * Searches the list afresh on each call and takes the first row found, so the values are as new as
 * the call. A name that finds no row fails here, at `_calls`.
 */
const editCallOf = async (http: HttpClient, list: ListAddress, name: string) => {
  const [row] = await readListRows(http, list, name);
  return row!._calls.find(({ key }) => key === 'edit')!;
};

// The first part of each row fills the `%s` in the test's title; the second prepares the case and
// must leave both changes unsaved.
test.each<[string, (http: HttpClient, site: Site) => Promise<Opened>]>([
  [
    'an agent',
    async (http, site) => {
      const { id } = await createCustomAgent(http, { name: '估價', place: MARKET.project });
      // The one starting point of both windows. `saving` lays a window's changes over it and
      // passes it along as well, so that a change can be told from a value that was merely open in
      // the form.
      const opened = agentDraftOf(await readCustomAgent(http, id));
      // Puts a credential straight into the site's tables and lets this agent view it, then picks
      // it in the draft. The other key picks stay as they were opened, so each window knows of its
      // own key only.
      const keyOf = (type: 'gemini' | 'openai') => {
        const key = {
          id: `${type}-key`,
          type,
          name: '金鑰',
          data: {},
          ownerId: 'lin',
          projectId: MARKET.project,
        };
        site.tables.credentials.put(key);
        credentialRights.lists.set(site, key.id, [{ kind: 'agent', id, words: ['view'] }]);
        return { keyPicks: { ...opened.keyPicks, [`${type}_credential_id`]: key.id } };
      };
      const tool = (name: string) => ({ source: 'builtin', server: null, name });
      // Both windows set the same `instructions`, which is a change they agree on. Both also fill
      // the first prompt box, with different words, and each names one tool that the other lacks.
      const saving = (changes: Partial<typeof opened>) => (client: HttpClient) =>
        saveAgent(client, id, agentSavePayload({ ...opened, ...changes }, opened), opened);
      return {
        first: saving({
          tools: [tool('search')],
          description: '報價',
          instructions: '報價',
          starterPrompts: ['報價怎麼寫？', '', '', ''],
          ...keyOf('gemini'),
        }),
        second: saving({
          tools: [tool('mail')],
          name: '估價員',
          instructions: '報價',
          starterPrompts: ['含稅嗎？', '', '', ''],
          ...keyOf('openai'),
        }),
        // Tools and prompts are sorted because the case asks that both survive, not in which
        // order. The prompts must come back as exactly two, without the empty boxes of the form.
        async read() {
          const agent = await readCustomAgent(http, id);
          const { tools, name, description, starter_prompts } = agent;
          return {
            keys: [agent.gemini_credential_id, agent.openai_credential_id],
            tools: tools.map((each) => each.name).toSorted(),
            name,
            description,
            prompts: starter_prompts?.toSorted(),
          };
        },
        both: {
          keys: ['gemini-key', 'openai-key'],
          tools: ['mail', 'search'],
          name: '估價員',
          description: '報價',
          prompts: ['報價怎麼寫？', '含稅嗎？'].toSorted(),
        },
      };
    },
  ],
  [
    'an MCP server',
    async (http) => {
      const boxes = { ...mcpServerBoxesOf(null), url: 'https://tools.example', headers: { a: '1' } };
      const { timeout: _, toolNamePrefix, ...fields } = boxes;
      // `timeout` is taken out of the boxes above and set to 30 here, so that the second window's
      // 60 is a real change.
      const sent = { ...fields, ...PRIVATE, name: '工具', timeout: 30, tool_name_prefix: toolNamePrefix };
      const server = await createMcpServer(http, { ...sent, token: null });
      const opened = mcpServerBoxesOf(server);
      return {
        // The headers open as a=1. This window adds b=2, the second changes a to 3 without knowing
        // of b, and the result must be a=3 and b=2. Sending this window's whole set again after
        // the second save would put a back to 1.
        first: (client) => saveMcpServer(client, server.id, { headers: { a: '1', b: '2' } }, opened),
        second: (client) => saveMcpServer(client, server.id, { headers: { a: '3' }, timeout: 60 }, opened),
        read: async () => (await readMcpServers(http)).data.find(({ id }) => id === server.id)!,
        both: { headers: { a: '3', b: '2' }, timeout: 60 },
      };
    },
  ],
  [
    'a skill',
    async (http) => {
      // Serves both to create the skill and as the opened state of both windows. The description
      // is changed by neither and must come back as it was.
      const words = { label: '估價', description: '估價', prompt: '估價' };
      const { id } = await createAgentSkill(http, { ...words, ...PRIVATE, key: 'estimate' });
      return {
        first: (client) => updateAgentSkill(client, id, { label: '報價' }, words),
        second: (client) => updateAgentSkill(client, id, { prompt: '含稅' }, words),
        read: async () => (await readAgentSkills(http)).data.find((skill) => skill.id === id)!,
        both: { label: '報價', description: '估價', prompt: '含稅' },
      };
    },
  ],
  [
    'a chat channel',
    async (http) => {
      await createChannel(http, { type: 'line', project_id: null, name: '店', is_active: true });
      // The address of the new channel is taken from the edit call of its row in the list, so the
      // channel has to be created first.
      const { url } = await editCallOf(http, CHAT_CHANNEL_LIST_ADDRESS, '店');
      const opened = channelDraftOf(await readChannel(http, url), []);
      // Each window passes a function that reads the channel through its own client, so the
      // payload can be made from the channel as it is at the time of the save, not just as it was
      // opened.
      const saving = (changes: Partial<typeof opened>) => (client: HttpClient) =>
        updateChannel(
          client,
          url,
          channelChangePayloadOf({ ...opened, ...changes }, opened, () => readChannel(client, url)),
        );
      return {
        first: saving({ name: '門市' }),
        second: saving({ isActive: false }),
        read: () => readChannel(http, url),
        both: { name: '門市', is_active: false },
      };
    },
  ],
  [
    'a variable of a site that sends no versions',
    async (http) => {
      // The search word has to find the variable both before and after the first window sets its
      // name to `shop`.
      const read = async () => variableDialogOf(await editCallOf(http, VARIABLE_LIST_ADDRESS, 'shop'))!;
      // Removes the version that was read, so neither save can rely on one to notice the other
      // window. What is left to compare with is the opened name and value.
      const opened = { ...(await read()), version: null };
      const { name, value } = opened;
      return {
        first: (client) => updateVariable(client, opened, { name: 'shop', value }),
        second: (client) => updateVariable(client, opened, { name, value: '山上書店' }),
        read,
        both: { name: 'shop', value: '山上書店' },
      };
    },
  ],
  [
    'an environment',
    async (http) => {
      const list = '/settings/api/environments';
      // The empty search word takes the first environment in the list, whatever its name is.
      const { url, values } = await editCallOf(http, list, '');
      const opened = environmentEditOf(values);
      // The switch is turned to the opposite of its opened value, so the first window makes a real
      // change whichever way the seed has it.
      const [name, allowWrites] = ['新店', !opened.allowWrites];
      return {
        first: (client) => saveEnvironment(client, url, { opened, draft: { ...opened, allowWrites } }),
        second: (client) => saveEnvironment(client, url, { opened, draft: { ...opened, name } }),
        // Looks the environment up by its new name, so the reading itself fails if the second
        // window's name was lost.
        read: async () => environmentEditOf((await editCallOf(http, list, name)).values),
        both: { name, allowWrites },
      };
    },
  ],
  [
    "a project's name and domain",
    async (http) => ({
      // Each window sends just its own field and no opened state. The two saves can therefore only
      // collide if one of them writes more than it was given.
      first: (client) => updateProjectProfile(client, MARKET.project, { name: '夜市' }),
      second: (client) => updateProjectProfile(client, MARKET.project, { email_domain: 'night.example' }),
      read: () => readProjectProfile(http, MARKET.project),
      both: { name: '夜市', email_domain: 'night.example' },
    }),
  ],
  [
    'the instructions of a project',
    async (http) => ({
      first: (client) =>
        updateAiAgentProjectSettings(client, MARKET.project, { project_instructions: '敬語' }),
      second: (client) =>
        updateAiAgentProjectSettings(client, MARKET.project, { project_instructions_enabled: false }),
      read: () => readAiAgentProjectSettings(http, MARKET.project),
      both: { project_instructions: '敬語', project_instructions_enabled: false },
    }),
  ],
  [
    'the settings of a workflow',
    async (http) => ({
      first: (client) => saveWorkflowSettings(client, SEEDED_WORKFLOWS.orders, { timezone: 'Asia/Tokyo' }),
      second: (client) => saveWorkflowSettings(client, SEEDED_WORKFLOWS.orders, { run_timeout_seconds: 60 }),
      read: async () => (await readWorkflow(http, SEEDED_WORKFLOWS.orders)).settings!,
      both: { timezone: 'Asia/Tokyo', run_timeout_seconds: 60 },
    }),
  ],
  [
    'the limits of all workflows of a project',
    async (http) => ({
      first: (client) => saveProjectSettings(client, MARKET.project, { runs_per_hour: 7 }),
      second: (client) => saveProjectSettings(client, MARKET.project, { keep_runs_days: 8 }),
      read: () => readProjectSettings(http, MARKET.project),
      both: { runs_per_hour: 7, keep_runs_days: 8 },
    }),
  ],
  [
    'the roles of a member',
    async (http) => {
      const { owner, planner, helper, project } = MARKET;
      // Each window sends all the roles that it shows and names the one it changed. The first list
      // lacks `owner` and the second lacks `helper`, yet the member must end with both. Taking
      // either list as the whole truth would drop the other window's role.
      const changing = (roleIds: string[], changedId: string) => (client: HttpClient) =>
        setMemberRoles(client, project, 'chen', { roleIds, changedId });
      return {
        first: changing([planner, helper], helper),
        second: changing([planner, owner], owner),
        read: async () => (await readMembers(http, project)).data.find(({ id }) => id === 'chen')!,
        both: { roles: [{ id: owner }, { id: planner }, { id: helper }] },
      };
    },
  ],
  [
    'the people to whom a customer chat is assigned',
    async (http) => {
      // The difference between `before` and `changed` is the one person added. With lin at the
      // start, one window sends lin and wu, the other lin and chen, and all three must remain.
      const adding = (id: string) => (client: HttpClient) =>
        updateConversationManagers(client, SEEDED_CHATS.line, { before: ['lin'], changed: ['lin', id] });
      return {
        first: adding('wu'),
        second: adding('chen'),
        read: async () =>
          conversationManagerIds((await readConversation(http, SEEDED_CHATS.line))!).toSorted(),
        both: ['chen', 'lin', 'wu'],
      };
    },
  ],
  [
    'the fields and the choices of a table',
    async (http, site) => {
      const choices = { 待辦: 'pink', 完成: 'blue' } as const;
      const fields = { 品名: { type: 'string' }, 狀態: { type: 'select', choices } } as const;
      const { tableId } = site.services.customData.makeTable({ name: '採購', fields });
      // Loads a field list for one window and changes it before either save, so neither window has
      // seen the other's field or choice.
      const adding = async (name: string, choice: string) => {
        // `list` is the store's `getState`, called anew for each step, so that every step sees the
        // state that the step before it left.
        const { getState: list } = createFieldListStore();
        list().load(await readTable(http, tableId));
        list().rename(list().add(), name);
        // The drafts are keyed by the store's own keys, not by name, so the key of the select
        // field has to be looked up before a choice can be added to it.
        const status = list().order.find((key) => list().drafts[key]!.name === '狀態')!;
        list().setOptionDraft(status, choice);
        list().addOption(status);
        // Made once for each window and kept outside `body`, so repeated calls of `body` work with
        // the same object.
        const newest = createFieldsOverNewest();
        // A function instead of a finished body: the table is read when the body is made, so the
        // window's changes are laid over the fields as they are then, not as they were when the
        // window opened.
        const body = async () => fieldListPiece(newest.over(list(), await readTable(http, tableId)));
        return (client: HttpClient) => call(client, tableEndpoints.save, { params: { id: tableId }, body });
      };
      return {
        first: await adding('數量', '急件'),
        second: await adding('預算', '取消'),
        // Puts field names and choice names into one sorted list. It must hold exactly eight
        // names, four of each, so a field that was added twice by a repeated save fails the case
        // as surely as a lost one.
        async read() {
          const table = await readTable(http, tableId);
          const options = table.fields.flatMap((field) => field.options ?? []);
          return [...table.fields, ...options].map(({ name }) => name).toSorted();
        },
        both: ['品名', '狀態', '數量', '預算', '待辦', '完成', '急件', '取消'].toSorted(),
      };
    },
  ],
  [
    'the columns of a dataset',
    async (http) => {
      const read = async () =>
        (await readViews(http, 'dataset')).data.find(({ id }) => id === SEEDED_VIEWS.allBooks)!;
      const opened = await read();
      const table = await readTable(http, opened.custom_table_id);
      const columns = columnOrderOf(table, opened).map((entry): string => tokenOf(entry));
      const [one, two, ...others] = columns as [string, string, ...string[]];
      // Both windows send their order together with the view as it was opened, which shows which
      // column was moved.
      const saving = (column_order: string[]) => (client: HttpClient) =>
        saveDatasetViewColumns(client, opened, { column_order });
      // With the columns A B C D E F, this window moves A to the end: B C D E F A. The second
      // moves B behind E: A C D E B F. Both moves together give C D E B F A.
      return {
        first: saving([two, ...others, one]),
        second: saving([one, ...others.slice(0, 3), two, ...others.slice(3)]),
        read,
        both: { column_order: [...others.slice(0, 3), two, ...others.slice(3), one] },
      };
    },
  ],
  [
    'the order of the views in the sidebar',
    async (http, { services: { customData } }) => {
      const make = (name: string) =>
        customData.makeView({ kind: 'board', tableId: SEEDED_TABLES.books, name });
      const before = ['甲', '乙', '丙', '丁'].map(make) as [string, string, string, string];
      const [one, two, three, four] = before;
      // `before` is the order that both windows opened, so each save tells a move and not just a
      // final order.
      const saving = (changed: string[]) => (client: HttpClient) =>
        saveViewOrder(client, 'board', { before, changed });
      // From 甲乙丙丁, this window moves 甲 behind 丙 and gets 乙丙甲丁. The second moves 丁 to the front and
      // gets 丁甲乙丙. Both moves together give 丁乙丙甲.
      return {
        first: saving([two, three, one, four]),
        second: saving([four, one, two, three]),
        async read() {
          // Leaves out other boards that the site lists and keeps the site's order for the four
          // made here.
          return (await readViews(http, 'board')).data
            .map(({ id }) => id)
            .filter((id) => before.includes(id));
        },
        both: [four, two, three, one],
      };
    },
  ],
  [
    'the pictures and the words of an image theme',
    async (http) => {
      // Read once for both windows. Each of them builds its own copy of the theme from this row,
      // so the second does not see the first one's change.
      const [row] = await readThemeRows(http);
      const changing = (change: Partial<StyleTheme>) => async (client: HttpClient) => {
        let theme = styleThemeOf(row!, 'theme', '');
        // Time passes only when the test says so, which lets the wait before a save go by at once.
        const timers = createHandTimers();
        const write = (_: string, next: Partial<StyleTheme>) => void (theme = { ...theme, ...next });
        // `btoa` takes only characters up to code 255, which these plain-letter files keep to.
        // `GIF89a` becomes `data:;base64,R0lGODlh`.
        const toDataUrl = async (picture: File) => `data:;base64,${btoa(await picture.text())}`;
        const sync = createThemeSync({
          http: client,
          read: () => theme,
          write,
          onNotEditable() {},
          timers,
          toDataUrl,
        });
        // Tells the sync of the change while `read` still gives the theme without it; the next
        // line then writes the change.
        sync.changed('theme', change);
        // Marking the theme as dirty gives the poll below something to wait for: after this line,
        // only the sync's own `write` can clear the mark.
        write('theme', { ...change, isDirty: true });
        await timers.pass(THEME_SAVE_WAIT_MS);
        // Passing the wait starts the save but does not finish it, so the window counts as saved
        // only when the mark is gone.
        await expect.poll(() => theme.isDirty).toBe(false);
      };
      // The two files differ by one character, so they are different pictures and both must be
      // kept.
      return {
        first: changing({ images: [new File(['GIF89a'], 'a.gif')], prompt: '三個顏色' }),
        second: changing({ images: [new File(['GIF89a1'], 'b.gif')], name: '木刻' }),
        async read() {
          const now = (await readThemeRows(http)).find(({ id }) => id === row!.id)!;
          // Replaces the pictures by how many were added since the opening. Two means one from
          // each window; a picture stored twice would give three.
          return { ...now, images: now.images.length - row!.images.length };
        },
        both: { images: 2, prompt: '三個顏色', name: '木刻' },
      };
    },
  ],
  ['who may use a table', grantsOf(SEEDED_TABLES.books, tableRights)],
  ['who may read a row', grantsOf(SEEDED_ROWS.lighthouse, rowRights, { follows: false })],
  ['who may read a page', grantsOf(SEEDED_PAGES.wages, pageRights, { follows: false })],
  ['who may use a workflow', grantsOf(SEEDED_WORKFLOWS.orders, workflowRights)],
])(
  'two windows change %s, and the first hears of its save only after the second has saved',
  async (_, open) => {
    const { site, http } = await openSite({ seeds: 'all' });
    const { first, second, read, both } = await open(http, site);
    let isSaved = false;
    // The third argument takes the place of `fetch` for this client alone, so the requests of
    // `http`, and with them the second window's save, do not pass through it.
    const slow = await signInOn(site, 'lin', async (...request) => {
      // The answer is awaited before anything else happens, so the site has already handled the
      // write when the second window saves.
      const response = await fetch(...request);
      // Readings always get their answer, and a request without a method counts as one, as in
      // `fetch`. Once one write has lost its answer, later ones pass too, so that the first window
      // can recover.
      if (isSaved || (request[1]?.method ?? 'GET') === 'GET') return response;
      // Set before the second save is awaited, so another write that arrives from the first window
      // meanwhile does not start the second save again.
      isSaved = true;
      await second(http);
      // `fetch` rejects with a `TypeError` when the connection fails, so the client cannot tell
      // whether its write arrived.
      throw new TypeError('Failed to fetch');
    });
    await first(slow.http);
    // Comparing `isSaved` as well proves that the first window did send a write and that its
    // answer was lost, without which the case would test nothing.
    expect([isSaved, await read()]).toMatchObject([true, both]);
  },
);
