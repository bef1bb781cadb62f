import * as v from 'valibot';
import { idAsText, orAbsent } from '../http/endpoint';

const named = v.object({ name: v.string() });

/** Keys that a kind of thing adds, such as an agent's `knowledge_titles`, are kept. */
export const historyRecordShape = v.looseObject({
  id: idAsText,
  created_at: v.nullish(v.string(), null),
  /** The thing as it was before any change. */
  starting: v.fallback(v.boolean(), false),
  person: v.nullish(named, null),
  /** Everybody whose changes the record groups. */
  people: orAbsent(v.array(named)),
  agent: v.nullish(named, null),
  workflow: v.nullish(named, null),
  /** On a record that a restore wrote: the record that it put back. */
  restored_from: v.nullish(idAsText, null),
});

export const wholeRecordShape = v.looseObject({
  ...historyRecordShape.entries,
  content: v.record(v.string(), v.unknown()),
});

/** A kind adds keys of its own, such as a page's restored `body`. */
export const restoreAnswerShape = v.looseObject({
  /** Null when the thing already read as the record. */
  record: v.nullable(historyRecordShape),
  /** The parts that were not put back, because they can no longer be used. */
  skipped: v.optional(v.array(v.string()), () => []),
});

/** One saved change of a thing, as the list has it. */
export type HistoryRecord = v.InferOutput<typeof historyRecordShape>;
export type WholeHistoryRecord = v.InferOutput<typeof wholeRecordShape>;
export type RestoreAnswer = v.InferOutput<typeof restoreAnswerShape>;

// A record may be older than a key, or hold it in an older form, so its content is read leniently.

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
