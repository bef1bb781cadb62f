import { isDeeperThan } from '../../json/is-deeper-than';
import { isPlainRecord } from '../../value/is-plain-record';
import { parseExactJson } from '../../json/long-number';
import { DEEPEST_GRAPH } from '../graph-clipboard/check-graph';
import type { PinnedItem } from './pinned-data';

/** `why` is the error message under the box. */
export type PinDraft = { ok: true; items: PinnedItem[] } | { ok: false; why: string };

/** In UTF-16 code units. The limit is needed because pinned data is saved with the workflow. */
export const LONGEST_DRAFT = 2_097_152;
const TOO_LARGE = '資料太大，超過上限。釘選的資料會跟著工作流一起儲存，請減少內容。';
const TOO_DEEP = '資料包了太多層，不能釘選。';

/** Why these items cannot be pinned, as a message for the person. Empty if they can. */
export function whyNotPinned(itemLists: readonly (readonly unknown[])[]): string {
  if (isDeeperThan(DEEPEST_GRAPH, itemLists)) return TOO_DEEP;
  return JSON.stringify(itemLists).length > LONGEST_DRAFT ? TOO_LARGE : '';
}

/** Parses the items that a person has typed or pasted. */
export function readDraft(text: string): PinDraft {
  if (text.trim() === '') return refused('內容是空的。請貼上或輸入 JSON 資料。');
  if (text.length > LONGEST_DRAFT) return refused(TOO_LARGE);

  let value: unknown;
  try {
    value = parseExactJson(text);
  } catch (failure) {
    return refused(whyItWillNotParse(text, failure));
  }
  if (isDeeperThan(DEEPEST_GRAPH, value)) return refused(TOO_DEEP);
  if (isPlainRecord(value)) return { ok: true, items: [unwrapped(value)] };
  if (!Array.isArray(value)) return refused('請輸入項目陣列，例如 [{ "name": "第一筆" }]。');
  if (!value.every(isPlainRecord)) return refused('每個項目都要是物件，例如 { "name": "第一筆" }。');
  return { ok: true, items: value.map(unwrapped) };
}

/**
 * `failure` is the error of the JSON parser. Depending on the browser, its message contains a line and a column, an
 * offset, or neither.
 */
export function whyItWillNotParse(text: string, failure: unknown): string {
  if (text.includes("'") && !text.includes('"')) return '內容使用了單引號。JSON 只接受雙引號 "。';

  // The message contains a part of the text before the position, so only the last match is used.
  const message = failure instanceof Error ? failure.message : '';
  const [, line, column] = /.*\bline (\d+) column (\d+)/s.exec(message) ?? [];
  if (line && column) return `第 ${line} 行第 ${column} 個字無法解析，請檢查括號與逗號。`;
  const [, offset] = /.*\bposition (\d+)/s.exec(message) ?? [];
  if (offset) {
    const lineNumber = text.slice(0, Number(offset)).split('\n').length;
    return `第 ${lineNumber} 行附近無法解析，請檢查括號與逗號。`;
  }
  return '內容不是合法的 JSON，請檢查括號與逗號。';
}

const refused = (why: string): PinDraft => ({ ok: false, why });

const KEYS_OF_RUN_ITEMS = ['json', 'binary', 'line', 'pairedItem'];

/**
 * Items that were copied from a run are wrapped in an object with the key "json". Other objects with such a key are
 * kept.
 */
const unwrapped = (value: PinnedItem): PinnedItem =>
  isPlainRecord(value.json) && Object.keys(value).every((key) => KEYS_OF_RUN_ITEMS.includes(key))
    ? value.json
    : value;
