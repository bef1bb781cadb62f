import { isPlainRecord } from '../../value/is-plain-record';
import { parsedJson } from '../../json/parsed-json';

export const PENDING_CHILD_BLOCKS_KEY = 'document:pendingChildBlocks';

export interface PendingChildBlocks {
  /** Does nothing for a top-level page, which has no parent. */
  queueChildBlock(parentId: string | null, childId: string): void;
  queuedChildBlocksFor(parentId: string): readonly string[];
  markChildBlocksAdded(parentId: string, childIds: readonly string[]): void;
  resetQueuedChildBlocks(): void;
}

export interface QueueStorage {
  read(): string | null;
  write(text: string): void;
}

type Queue = ReadonlyMap<string, readonly string[]>;

/**
 * The links to child pages that still have to be added to the bodies of their parents. A body can only be changed while
 * its page is open, so a child page that was made elsewhere waits here. The storage is read once. After that, only the
 * copy in memory counts.
 */
export function createPendingChildBlocks(storage: QueueStorage): PendingChildBlocks {
  let held: Queue | null = null;
  const queue = () => (held ??= readQueue(storage));
  const queuedFor = (parentId: string) => queue().get(parentId) ?? [];

  function replace(next: Queue): void {
    held = next;
    try {
      storage.write(JSON.stringify(Object.fromEntries(next)));
    } catch {
      // If the storage fails, the queue works in memory until the window is closed.
    }
  }

  function setQueued(parentId: string, childIds: readonly string[]): void {
    const next = new Map(queue());
    if (childIds.length > 0) next.set(parentId, childIds);
    else next.delete(parentId);
    replace(next);
  }

  return {
    queuedChildBlocksFor: queuedFor,
    resetQueuedChildBlocks: () => replace(new Map()),

    queueChildBlock(parentId, childId) {
      if (parentId === null || queuedFor(parentId).includes(childId)) return;
      setQueued(parentId, [...queuedFor(parentId), childId]);
    },

    markChildBlocksAdded(parentId, childIds) {
      const queued = queuedFor(parentId);
      if (queued.length === 0 || childIds.length === 0) return;
      const left = queued.filter((id) => !childIds.includes(id));
      setQueued(parentId, left);
    },
  };
}

const isIdList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((id) => typeof id === 'string');

function readQueue(storage: QueueStorage): Queue {
  try {
    const stored = parsedJson(storage.read() ?? '');
    const entries = isPlainRecord(stored) ? Object.entries(stored) : [];
    return new Map(entries.filter((entry): entry is [string, string[]] => isIdList(entry[1])));
  } catch {
    return new Map();
  }
}
