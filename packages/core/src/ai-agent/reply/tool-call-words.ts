import { isRecord } from '../../is-record';
import { parsedJson } from '../../parsed-json';
import type { ToolPart } from './reply-parts';
import type { ToolStatus } from './tool-call';

export const TOOL_CALL_DETAIL_WORDS = {
  loading: '讀取中…',
  failed: '無法讀取這次工具呼叫的內容',
  arguments: '參數',
  result: '結果',
  noResult: '沒有結果',
};

const STATUS_WORDS: Partial<Record<ToolStatus, string>> = {
  rejected: '已拒絕',
  asked: '等待核准',
  unfinished: '未完成',
};
const MARKS: Partial<Record<ToolStatus, string>> = { done: '✓', failed: '✗' };

/** Empty for the statuses that a mark or the spinner shows. */
export function toolStatusWords(status: ToolStatus): string {
  return STATUS_WORDS[status] ?? '';
}

export function toolCallMarkOf(status: ToolStatus): string {
  return MARKS[status] ?? '';
}

export function toolCallTitleOf(part: Pick<ToolPart, 'label' | 'name'>): string {
  return part.label || part.name;
}

export function toolCallLineName(part: Pick<ToolPart, 'label' | 'name' | 'subject'>): string {
  return part.subject ? `${toolCallTitleOf(part)} · ${part.subject}` : toolCallTitleOf(part);
}

const JSON_TOKEN = /"(?:[^"\\]|\\.)*"|\{\s*\}|\[\s*\]|[{}[\],:]|[^\s{}[\],:"]+/g;

/**
 * Indents a JSON object or array and leaves any other text alone. It works on the text, because parsing and
 * writing it again would round long ids and reorder numbered keys.
 */
export function toolCallDetailText(text: string): string {
  const value = parsedJson(text);
  if (!isRecord(value) && !Array.isArray(value)) return text;

  let depth = 0;
  const newLine = (step: number) => `\n${'  '.repeat((depth += step))}`;
  return Array.from(text.matchAll(JSON_TOKEN), ([token]) => {
    if (token === '{' || token === '[') return token + newLine(1);
    if (token === '}' || token === ']') return newLine(-1) + token;
    if (token === ',') return token + newLine(0);
    if (token === ':') return ': ';
    // Written again, so that Chinese sent as \u escapes can be read.
    return token.startsWith('"') ? JSON.stringify(JSON.parse(token)) : token;
  }).join('');
}
