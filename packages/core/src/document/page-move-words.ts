import { AGENT_KIND, WORKFLOW_KIND } from '../permission/grantee-kinds';
import { droppedByMove, placeGroupsHeldToEdit, type MovingDraft } from '../permission/move-question';
import { keptListLine, type MoveSection } from '../permission/move-words';
import { otherListsLose, type PageFollowedList } from './page-follow';
import type { PagePermissionFields } from './page-permission-fields';
import { noneWords } from '../async/read';

export const MOVE_PAGE_WORDS = {
  title: '移動文件',
  lead: '選擇要把這份文件放在哪一頁底下，子頁面會一起移動。',
};

export const PAGE_MOVE_SECTIONS: readonly MoveSection[] = [
  { kind: AGENT_KIND, heading: '這些 AI Agent 會不能再使用這些文件：' },
  { kind: WORKFLOW_KIND, heading: '這些工作流會不能再使用這些文件：' },
];
export const PAGE_MOVE_NONE = noneWords('目前沒有 AI Agent 或工作流會受影響。');

export interface PageMoveLists {
  draft: MovingDraft;
  fields: PagePermissionFields | null;
  /** The Grant List that the page takes over from its parent, or null if it has its own. */
  follow: { followedList: PageFollowedList | null };
}

/** Tells what remains of the Grant Lists of a page tree after a move to `destination`. */
export function pageMoveListLine({ draft, fields, follow }: PageMoveLists, destination: string): string {
  return keptListLine(
    '這棵文件樹的每一份權限清單',
    destination,
    droppedByMove(draft, otherListsLose(draft, fields)),
    placeGroupsHeldToEdit(draft, follow.followedList?.grants ?? draft.grants),
  );
}
