import { toVisibleText, type VisibleText } from '../../text/visible-text';
import type { ToolPart } from './reply-parts';
import type { ToolStatus } from './tool-call';

export const TOOL_CALL_DETAIL_WORDS = {
  loading: '讀取中…',
  failed: '無法讀取這次工具呼叫的內容',
  arguments: '參數',
  result: '結果',
  noResult: '沒有結果',
  noResultYet: '還沒有結果',
};

const STATUS_WORDS: Partial<Record<ToolStatus, string>> = {
  rejected: '已拒絕',
  asked: '等待核准',
  unfinished: '未完成',
};
const MARKS: Partial<Record<ToolStatus, string>> = { done: '✓', failed: '✗' };

/** Empty for a status that is shown by a mark or the spinner. */
export function toolStatusWords(status: ToolStatus): string {
  return STATUS_WORDS[status] ?? '';
}

export function toolCallMarkOf(status: ToolStatus): string {
  return MARKS[status] ?? '';
}

export function toolCallTitleOf(part: Pick<ToolPart, 'label' | 'name'>): VisibleText {
  return toVisibleText(part.label || part.name);
}

/** What the tool works on, such as a command. It stands right above the question whether the tool may run. */
export function toolCallSubjectOf(part: Pick<ToolPart, 'subject'>): VisibleText {
  return toVisibleText(part.subject ?? '');
}

export function toolCallLineName(part: Pick<ToolPart, 'label' | 'name' | 'subject'>): string {
  return [toolCallTitleOf(part), toolCallSubjectOf(part)].filter(Boolean).join(' · ');
}
