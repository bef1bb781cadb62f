import * as v from 'valibot';
import { idAsText, lenientOptional } from '../http/endpoint';

const namedShape = v.object({ name: v.string() });

/** Additional keys are kept, such as `knowledge_titles` for an agent. */
export const historyRecordShape = v.looseObject({
  id: idAsText,
  created_at: v.nullish(v.string(), null),
  /** True for the record of the state before the first change. */
  starting: v.fallback(v.boolean(), false),
  person: v.nullish(namedShape, null),
  /** Everybody who made one of the changes in this record. */
  people: lenientOptional(v.array(namedShape)),
  agent: v.nullish(namedShape, null),
  workflow: v.nullish(namedShape, null),
  /** If the record was made by a restore, the id of the record that was restored. */
  restored_from: v.nullish(idAsText, null),
});

export const wholeRecordShape = v.looseObject({
  ...historyRecordShape.entries,
  content: v.record(v.string(), v.unknown()),
});

/** The response has additional keys for some kinds of items, such as the restored `body` of a page. */
export const restoreAnswerShape = v.looseObject({
  /** Null if the item was already the same as the record. */
  record: v.nullable(historyRecordShape),
  /** The parts that were not restored because they can no longer be used. */
  skipped: v.optional(v.array(v.string()), () => []),
});

/** One entry of the version history. It may contain changes of several people. */
export type HistoryRecord = v.InferOutput<typeof historyRecordShape>;
export type WholeHistoryRecord = v.InferOutput<typeof wholeRecordShape>;
export type RestoreAnswer = v.InferOutput<typeof restoreAnswerShape>;

// An old record may lack a key or have it in an older form, so broken content is tolerated.

type HasContent = { content?: Record<string, unknown> };

export function recordText({ content }: HasContent, key: string): string {
  const value = content?.[key];
  return typeof value === 'string' ? value : '';
}

export function recordList({ content }: HasContent, key: string): unknown[] {
  const value = content?.[key];
  return Array.isArray(value) ? value : [];
}

export const recordWords = (record: HasContent, key: string): string[] =>
  recordList(record, key).filter((entry) => typeof entry === 'string');

export const recordIsTrue = ({ content }: HasContent, key: string): boolean => content?.[key] === true;
