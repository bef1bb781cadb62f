import { AGENT_KIND, WORKFLOW_KIND } from './grantee-kinds';
import type { MoveLoserKind } from './move-question';
import { noneWords } from '../async/read';

export interface MoveSection {
  kind: MoveLoserKind;
  heading: string;
}

export const MOVE_CONFIRM_TITLE = '確定要變更專案設定嗎？';
export const MOVE_CONFIRM_LABEL = '變更';
export const MOVE_LIST_CLEARED = '權限清單會清空。';

// For items whose Grant List is replaced by a move, such as AI Agents, tables and the themes of 媒體編輯.

export const EXECUTOR_MOVE_SECTIONS: readonly MoveSection[] = [
  { kind: AGENT_KIND, heading: '這些 AI Agent 會不能再使用它：' },
  { kind: WORKFLOW_KIND, heading: '這些工作流會不能再使用它：' },
];
export const EXECUTOR_MOVE_NONE = noneWords('目前沒有 AI Agent 或工作流會受影響。');
export const EXECUTOR_PLACE_NOTE = '換專案會把權限清單換成新位置的預設清單。';
export const executorMoveListLine = (destination: string) => `權限清單會換成「${destination}」的預設清單。`;

// For items that keep the part of their Grant List that the new place allows: workflows and page trees. `list` is the
// name of the list.

export const keptListNote = (list: string) =>
  `換專案時，${list}會保留可以放到新位置的對象，並加上新位置的 AI Agent 與工作流群組，都是「編輯」：放到專案時是「所有專案 AI Agent」、「所有私人 AI Agent」、「所有專案工作流」和「所有私人工作流」，放到「私人」時是「所有私人 AI Agent」和「所有私人工作流」。`;

export function keptListLine(
  list: string,
  destination: string,
  dropped: readonly string[],
  groups: readonly string[],
): string {
  const added =
    groups.length > 0 ? `，並加上${groups.map((name) => `「${name}」`).join('、')}，都是「編輯」` : '';
  const lost =
    dropped.length > 0 ? `這些對象不能放到「${destination}」，會從清單拿掉：${dropped.join('、')}。` : '';
  return `${list}會保留可以放到「${destination}」的對象${added}。${lost}`;
}
