/*
 * Holds the texts of the agent list, the create dialog and the agent form. Most are fixed strings;
 * the functions choose or fill in a sentence from a permission, a name or a number. Several notes
 * quote the label of another control word for word, so a changed label has to be changed in those
 * notes too.
 */
import { noneWords } from '../../../async/read';

export const NEW_AGENT_LABEL = '新增 Agent';
export const COPY_AGENT_LABEL = '複製';
export const COPYING_AGENT_LABEL = '複製中…';

/**
 * People who may not manage agents are not told to create one.
 */
export const agentEmptyPanelWords = (canManage: boolean) =>
  canManage ? '從左側選一個 Agent，或建立新的 Agent' : '從左側選一個 Agent 查看設定';

export const CREATE_AGENT_TITLE = '建立 AI Agent';
export const CREATE_AGENT_LABEL = '建立';
export const CREATING_AGENT_LABEL = '建立中…';
export const AGENT_PLACE_LABEL = '專案';
export const TEMPLATE_QUESTION = '要一個什麼樣的 Agent？';
export const BLANK_CARD_NOTE = '從空白開始，自己寫指示。';

export const AGENT_BASIC_PANE_NOTE = '這個 Agent 是誰，還有它做事的規矩。';
export const AGENT_MODEL_PANE_NOTE = '這個 Agent 可以用哪些模型，以及每一家的模型用哪一把金鑰付費。';
export const AGENT_NAME_LABEL = '名稱';
export const AGENT_DESCRIPTION_LABEL = '一句話介紹';
export const AGENT_INSTRUCTIONS_LABEL = '指示';
export const AGENT_RESPONSE_STYLE_LABEL = '回覆風格';
export const TASK_POINT_BUDGET_LABEL = '任務模式點數上限';
export const TASK_POINT_BUDGET_NOTE = '這個 Agent 在任務模式處理一個任務時，最多可以使用的點數。';
export const AGENT_GRANT_LIST_EMPTY = noneWords('還沒有加入任何對象。只有擁有者能使用這個 Agent。');
/**
 * The person decides by this text, so its two lists, what is replaced and what stays, must agree
 * with what a template sync does.
 */
export const AGENT_SYNC_QUESTION =
  '同步會把一句話介紹、指示、回覆風格、範例提問、工具、技能、知識與模型換成範本現在的內容，名稱、權限與模型金鑰不會改變。之後可以在「版本紀錄」還原。';

export const CONVERSATION_SWITCH_LABEL = '允許對話';
/**
 * Quotes `SPECIALIST_SWITCH_LABEL` as plain text.
 */
export const CONVERSATION_SWITCH_NOTE =
  '開啟以後，這個 Agent 才會出現在「對話」分頁的 Agent 選單裡。沒有開啟的 Agent 還是可以在工作流程的節點裡使用，開啟「允許作為專家」時也可以接下其他 Agent 交辦的子任務。';
export const SPECIALIST_SWITCH_LABEL = '允許作為專家';
export const SPECIALIST_SWITCH_NOTE =
  '開啟後，「權限」清單開放「檢視」或「編輯」的其他 AI Agent，在任務對話中可以把子任務交給這個 AI Agent。';
export const CODING_SWITCH_LABEL = '允許作為 Coding Agent';
export const CODING_SWITCH_NOTE = '開啟以後，這個 Agent 會出現在「程式開發」開新對話的 Agent 選單裡。';
/**
 * Quotes `CREATE_AGENT_TITLE` as plain text, and makes clear that sharing as a template grants no
 * permission.
 */
export const TEMPLATE_SWITCH_NOTE =
  '開啟後，每一個登入的人都會在「建立 AI Agent」看到這個 AI Agent，並可以從它建立自己的 AI Agent。他們不會因此拿到這個 AI Agent 的任何權限。';

export const DELETE_AGENT_BUTTON = '刪除 AI Agent';
export const DELETE_AGENT_NOTE = '刪除後，正在跟它對話的紀錄會留著，但不能再找它問事情。';
export const DELETE_AGENT_TITLE = '刪除 Agent';
export const AGENT_DELETED_TITLE = '已刪除';

/**
 * Makes the same promise as `DELETE_AGENT_NOTE`: old conversations stay readable but take no new
 * messages.
 */
export const deleteAgentQuestion = (name: string) =>
  `確定要刪除「${name}」嗎？舊的對話還讀得到，但沒有人能再傳新訊息給它。`;

/** The number is 0 too if the response was lost, so nothing is said about it then. */
export const agentDeletedNote = (conversationCount: number) =>
  conversationCount === 0
    ? '這個 Agent 已刪除。'
    : `這個 Agent 已刪除。有 ${conversationCount} 個對話曾經跟它說話，那些對話還讀得到，但不能再傳新訊息。`;

export const AGENT_CREATE_FAILED = '建立失敗';
export const AGENT_COPY_FAILED = '複製失敗';
export const AGENT_COPIED = '已建立複本';
/**
 * For a restore that succeeded while the read after it failed. It must not sound like a failed
 * restore, or the person would restore again.
 */
export const AGENT_RESTORE_UNREAD = '已經還原，但沒有讀到還原後的 Agent。請重新整理頁面查看。';
