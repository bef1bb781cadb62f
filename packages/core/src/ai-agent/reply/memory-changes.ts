import type { Message } from '../../conversation/message';
import { isRecord } from '../../value/is-record';
import { knownValueOf } from '../../value/known-value-of';

const MEMORY_CHANGE_KINDS = ['added', 'updated', 'removed'] as const;

/** One change that a reply made to what the agent remembers of the person. */
export interface MemoryChange {
  kind: (typeof MEMORY_CHANGE_KINDS)[number];
  /** The number by which the agent refers to the fact. */
  number: number;
  text: string;
}

export const MEMORY_LINE_TITLE = '已更新記憶';
export const MANAGE_MEMORY_WORDS = '管理記憶';
export const MEMORY_CHANGE_WORDS: Record<MemoryChange['kind'], string> = {
  added: '新增',
  updated: '修改',
  removed: '刪除',
};

/** Entries of another shape are left out. */
export function memoryChangesOf(message: Pick<Message, 'metadata'>): MemoryChange[] {
  const stored = message.metadata?.memory_changes;
  if (!Array.isArray(stored)) return [];
  return stored.filter(isRecord).flatMap(({ kind: word, number, text }) => {
    const kind = knownValueOf(word, MEMORY_CHANGE_KINDS);
    return kind && typeof number === 'number' && Number.isInteger(number) && typeof text === 'string'
      ? [{ kind, number, text }]
      : [];
  });
}
