import { NEW_MCP_SERVER_TITLE } from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-words';
import { UNTITLED_ROW } from '@velmora/core/custom-data/row/row-label';
import { PRIVATE_PLACE_LABEL } from '@velmora/core/sharing/place-groups';
import type { PracticeSite } from '../../practice-site/src/practice-site';
import { participantsOf, WORKFLOW_TYPE } from '../../practice-site/src/features/conversation/participants';
import { stateOf } from '../../practice-site/src/features/custom-data/stored-row';
import { isRequired } from '../../practice-site/src/features/custom-data/write-values';
import { VIEW_RIGHTS } from '../../practice-site/src/features/table-view/view-rights';
import type { Saying } from './words-of-the-page';

/** The person as whom the walk is signed in. */
export const WALKER = 'lin';

/** How long a new row may take until it is on the screen. */
const SYNC_MS = 10_000;
/** Texts that are correct wherever the page shows them. */
const ALWAYS_TRUE = [
  // For types of nodes that need no settings.
  '這個節點沒有可設定的欄位。',
  // After the microphone button was pressed, but nothing was spoken.
  '錄音太短，沒有送出。',
  // If the picture of the walk is chosen for an import into a document.
  '無法讀取這個檔案',
  // For the title and the body in the list of a table's fields.
  '沒有可變更的進階選項',
  // While a view is shown from its stored copy, which cannot be changed.
  '沒有可以一次修改的欄位',
  // In an agent's form, which is only shown once the agent has been read.
  '還沒有啟用任何工具。',
  // For emojis, which are a part of the program.
  '找不到符合的表情',
];

interface PlacedRow {
  ownerId: string;
  projectId?: string | null;
}

/**
 * Whether what the page says is true according to the site's data. The walk reports a page that calls something empty
 * while it can read nothing from the site. But the page may know it from the local database, or because it has just
 * created the thing.
 */
export function isTrueAtTheSite(site: PracticeSite, saying: Saying): boolean {
  const { tables } = site;
  const { words, titles, path } = saying;
  const id = path.split('/').at(-1)!;
  /**
   * A workflow's run shows the progress of its agents with the same sentences. These are never accepted, because that
   * progress is not in the local database, so the page cannot know that it is empty.
   */
  const isOfChat = /^\/(?:ai-agent|coding)\b/.test(path);
  const ofConversation = { conversation_id: id };
  switch (words) {
    case '（沒有）':
      return [isEmptyGroup, isEmptyEnvironment, isEmptyPageGroup, isEmptyPlace].some((isEmpty) =>
        isEmpty(site, saying),
      );
    case '尚無可檢視的工作流':
      return isEmptyPlace(site, saying);
    case '還沒有目標。':
      return isOfChat && tables.ai_task_goals.where(ofConversation).length === 0;
    case '還沒有子任務。':
      return isOfChat && tables.ai_task_subtasks.where(ofConversation).length === 0;
    case '還沒有產出。':
      return isOfChat && tables.ai_task_outputs.where(ofConversation).length === 0;
    case '還沒有背景資料。':
      return isOfChat && tables.ai_task_context_items.where(ofConversation).length === 0;
    case '尚無訊息':
      return tables.chat_conversations.all().some(({ id: chat, title }) => {
        // A conversation of two people has no title, but shows the other one's name.
        const names = participantsOf(tables, chat).map((each) => each.participant_name);
        const isNamed = [title, ...names].includes(titles[0]!);
        return isNamed && tables.chat_messages.where({ conversation_id: chat }).length === 0;
      });
    case '尚無回覆':
      // The address does not tell to which message the thread belongs.
      return tables.chat_messages
        .where(ofConversation)
        .some((each) => tables.chat_messages.where({ parent_id: each.id }).length === 0);
    case '還沒有節點。':
      // A new workflow is open before the site has created it.
      return !tables.workflows.get(id)?.graph?.nodes.length;
    case '還沒有加入工作流。':
      return tables.chat_conversation_participants
        .where(ofConversation)
        .every((each) => each.participant_type !== WORKFLOW_TYPE);
    case '還沒有 Service Token。填一組才能連上需要驗證的伺服器。':
      return titles.includes(NEW_MCP_SERVER_TITLE);
    case '傳送失敗':
      // The only message of the example data that could not be delivered, and its row in the sidebar.
      return titles.includes('INSTAGRAM 客戶');
    case '正在寫的訊息沒有送出。':
      // The text is offered for copying after the walk has deleted what it was typed for.
      return titles.some((title) => {
        const name = title.match(/「(.+)」已經刪除$/)?.[1];
        return name && !tables.work_folders.find({ name }) && !tables.ai_conversations.find({ title: name });
      });
    case '（沒有符合的）':
      // Only shown for workflows that were read before the person entered a filter.
      return titles.includes('清除篩選');
    default:
      if (words.startsWith(`「${UNTITLED_ROW}」有修改沒有存起來`)) return hasLeftWithoutTitle(site);
      return ALWAYS_TRUE.includes(words);
  }
}

/**
 * Whether a row was archived or deleted while its required title was empty. Until that is filled, no other change of the
 * row is saved.
 */
const hasLeftWithoutTitle = ({ tables }: PracticeSite): boolean =>
  tables.customRows
    .where({ title: '' })
    .some(
      (row) =>
        stateOf(row) !== 'rows' &&
        tables.tableViews.where({ tableId: row.tableId }).some((view) => isRequired(view, 'title')),
    );

/** Whether the walker may see no view in this group of the sidebar of boards, calendars or datasets. */
function isEmptyGroup(site: PracticeSite, { titles, path }: Saying): boolean {
  const kind = path.split('/')[1]!;
  if (!isViewKind(kind)) return false;
  return site.tables.tableViews.where({ kind }).every(({ id, tableId }) => {
    const projectId = site.tables.customTables.get(tableId)?.projectId;
    const group = projectId ? site.tables.projects.get(projectId)?.name : PRIVATE_PLACE_LABEL;
    return group !== titles[0] || !VIEW_RIGHTS[kind].may(site, WALKER, id, 'view');
  });
}

/** Whether a group in the sidebar of documents is empty. */
function isEmptyPageGroup({ tables }: PracticeSite, { titles, path }: Saying): boolean {
  const pages = tables.document_pages.where({ owner_id: WALKER });
  if (!path.startsWith('/document')) return false;
  if (titles[0] === '最愛') {
    // A favorite that was archived or deleted keeps its star, but stands in another group.
    const favorites = tables.document_page_favorites.where({ user_id: WALKER });
    return favorites.every(({ page_id }) => {
      const page = tables.document_pages.get(page_id!);
      return !page || page.deleted_at || page.archived_at;
    });
  }
  if (titles[0] === '封存') return pages.every((page) => !page.archived_at || page.deleted_at);
  return titles[0] === '已刪除' && pages.every((page) => !page.deleted_at);
}

/** Whether a project, or 私人, has nothing in a list that is grouped by them. */
function isEmptyPlace({ tables }: PracticeSite, { titles, path }: Saying): boolean {
  const lists: Record<string, readonly PlacedRow[]> = {
    '/workflow': tables.workflows.where({ deletedAt: null }),
    '/settings/agent': tables.customAgents.all(),
    '/settings/skill': tables.agentSkills.where({ trashed: false }),
    '/settings/mcp': tables.mcpServers.all(),
  };
  const address = Object.keys(lists).find((start) => path.startsWith(start));
  if (!address) return false;
  const own = lists[address]!.filter(({ projectId, ownerId }) => projectId || ownerId === WALKER);
  return own.every(
    ({ projectId }) => (projectId ? tables.projects.get(projectId)?.name : PRIVATE_PLACE_LABEL) !== titles[0],
  );
}

/** Whether an Environment in the sidebar of coding has no conversation, or only new ones that may not be synced yet. */
function isEmptyEnvironment({ tables }: PracticeSite, { titles, path }: Saying): boolean {
  const environment =
    path.startsWith('/coding') && tables.work_folders.find({ name: titles[0], user_id: WALKER });
  if (!environment) return false;
  // Tasks of an AI agent may use the same Environment.
  const conversations = tables.ai_conversations.where({ work_folder_id: environment.id, is_coding: 1 });
  return conversations.every(({ created_at }) => Date.now() - Date.parse(created_at ?? '') < SYNC_MS);
}

const isViewKind = (app: string): app is keyof typeof VIEW_RIGHTS => Object.hasOwn(VIEW_RIGHTS, app);
