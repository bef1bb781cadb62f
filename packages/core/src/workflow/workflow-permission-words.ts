/*
 * Fills the shared wording for permissions and moves with the texts for workflows.
 */
import { AGENT_KIND, WORKFLOW_KIND } from '../permission/grantee-kinds';
import { droppedByMove, placeGroupsHeldToEdit, type MovingDraft } from '../permission/move-question';
import { keptListLine, keptListNote, type MoveSection } from '../permission/move-words';
import { noneWords } from '../async/read';

/**
 * Used by both the place note and the move line, so that they call the list by the same name.
 */
const LIST = '權限清單';

export const WORKFLOW_PERMISSION_EMPTY_NOTE = noneWords('還沒有加入任何對象。只有擁有者能打開這個工作流。');
export const WORKFLOW_PLACE_NOTE = keptListNote(LIST);

export const WORKFLOW_MOVE_SECTIONS: readonly MoveSection[] = [
  { kind: AGENT_KIND, heading: '這些 AI Agent 會不能再使用這個工作流：' },
  { kind: WORKFLOW_KIND, heading: '這些工作流會不能再使用這個工作流：' },
];
export const WORKFLOW_MOVE_NONE = noneWords('目前沒有 AI Agent 或工作流會受影響。');

/**
 * The draft is read twice: for what the move drops, and with its own grants for the place groups.
 */
export const workflowMoveListLine = (draft: MovingDraft, destination: string): string =>
  keptListLine(LIST, destination, droppedByMove(draft), placeGroupsHeldToEdit(draft, draft.grants));
