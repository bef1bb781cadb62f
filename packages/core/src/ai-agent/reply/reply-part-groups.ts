import { toolCallCountOf, type ReplyPart } from './reply-parts';

export const MOST_PARTS_UNGROUPED = 3;

export interface PartItem {
  kind: 'part';
  part: ReplyPart;
  /** Its index in the reply. */
  index: number;
}

export interface GroupItem {
  kind: 'group';
  parts: readonly ReplyPart[];
  /** The index of its first part in the reply. */
  index: number;
  toolCount: number;
  openAtFirst: boolean;
}

/**
 * Combines each long run of thinking and tool calls into one group. Only the group that is still being written starts
 * expanded.
 */
export function groupedReplyParts(parts: readonly ReplyPart[], streaming: boolean): (PartItem | GroupItem)[] {
  const items: (PartItem | GroupItem)[] = [];
  let start = 0;
  const closeRun = (end: number) => {
    const run = parts.slice(start, end);
    if (run.length > MOST_PARTS_UNGROUPED) {
      const openAtFirst = streaming && end === parts.length;
      items.push({ kind: 'group', parts: run, index: start, toolCount: toolCallCountOf(run), openAtFirst });
    } else {
      run.forEach((part, place) => items.push({ kind: 'part', part, index: start + place }));
    }
    start = end + 1;
  };

  parts.forEach((part, index) => {
    if (part.type !== 'text') return;
    closeRun(index);
    items.push({ kind: 'part', part, index });
  });
  closeRun(parts.length);
  return items;
}

export function replyPartGroupWords(toolCount: number, partCount: number): string {
  return toolCount > 0 ? `使用了 ${toolCount} 次工具` : `思考了 ${partCount} 次`;
}
