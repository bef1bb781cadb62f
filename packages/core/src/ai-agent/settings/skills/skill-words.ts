/*
 * Holds the texts of the skill pages and the small functions that fit them to a skill, a right or
 * a count. They are kept apart from the requests and drafts, which hold the rules that several of
 * these texts describe.
 */
import { noneWords } from '../../../async/read';
import type { RowSubject } from '../lists/row-subject';
import type { AgentSkill } from './skill-requests';

export const SKILL_FIELD_LABELS = {
  key: '代號',
  label: '名稱',
  description: '一句話說明',
  prompt: '技能內容',
} as const;

export const SKILL_KEY_PLACEHOLDER = 'weekly-report';
/**
 * Names the characters that KEY_PATTERN in skill-key.ts accepts, so a change of that rule must
 * also be made here.
 */
export const SKILL_KEY_HINT =
  '在對話裡輸入「/」加上代號就能使用。只能用小寫英文、數字、- 和 _，建立後不能更改。';
export const SKILL_KEY_FIXED_HELP = '代號建立後不能更改：舊的訊息是用代號記下它用了哪個技能。';
export const SKILL_PROMPT_HELP = '使用這個技能時，AI Agent 會照這段內容做事。';
export const SKILL_GRANT_LIST_EMPTY = noneWords('還沒有加入任何對象。只有擁有者能使用這個技能。');
export const SKILL_SYNC_QUESTION =
  '同步會把名稱、一句話說明與技能內容換成範本現在的內容，代號與權限不會改變。之後可以在「版本紀錄」還原。';

export const SKILL_TEMPLATE_SWITCH_NOTE =
  '開啟後，每一個登入的人都會在「新增技能」看到這個技能，並可以從它開始寫自己的技能。他們不會因此拿到這個技能的任何權限。';
export const DELETE_SKILL_TITLE = '刪除技能';
export const SKILL_DELETED_TITLE = '已刪除';

export const NEW_SKILL_TITLE = '新增技能';
export const NEW_SKILL_QUESTION = '要一個什麼樣的技能？';
export const NEW_SKILL_BLANK_NOTE = '從空白開始，自己寫技能內容。';
export const NEW_SKILL_NEXT = '下一步';
export const NEW_SKILL_READING = '讀取中…';
export const SKILL_RESTORE_UNREAD = '已經還原，但沒有讀到還原後的技能。請重新整理頁面查看。';
export const SKILL_TEMPLATE_READ_FAILED = '讀不到這個範本，請再試一次。';

/**
 * A template card puts its key before its name, such as '/weekly-report Report'.
 */
export const skillCardTitle = ({ key, name }: { key: string; name: string }) => `/${key} ${name}`;

/**
 * The row exists only for a saved skill, so the other two kinds get fixed titles.
 */
export function skillPanelTitle(subject: RowSubject<AgentSkill>): string {
  if (subject.kind === 'saved') return `/${subject.row.key}`;
  return subject.kind === 'new' ? NEW_SKILL_TITLE : '技能';
}

/**
 * Someone who may not manage skills is not told to create one.
 */
export const skillEmptyPanelWords = (canManage: boolean) =>
  canManage ? '從左側選一個技能，或建立新的技能' : '從左側選一個技能查看內容';

export const skillDeleteQuestion = (key: string) =>
  `確定要刪除「/${key}」嗎？勾選它的 AI Agent 將不能再使用它。`;

/**
 * Zero gets a sentence of its own, since there is nothing to correct. With 3, the note asks the
 * person to edit the instructions of 3 agents, because deleting a skill leaves its key in them.
 */
export function skillDeletedNote(agentsNamingKey: number): string {
  if (agentsNamingKey === 0) return '這個技能已刪除。';
  return `這個技能已刪除。有 ${agentsNamingKey} 個 AI Agent 的指示還寫著它的代號，請記得修改。`;
}
