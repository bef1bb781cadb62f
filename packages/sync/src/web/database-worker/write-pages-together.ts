// @ts-expect-error The package's types lack this class.
import { IDBContext } from '@journeyapps/wa-sqlite/src/examples/IDBBatchAtomicVFS.js';

type Work = (stores: unknown) => unknown;

interface Batch {
  works: Work[];
  durability: string | undefined;
  done: Promise<unknown>;
}

/**
 * The layer between SQLite and IndexedDB waits for each page before it writes the next. Here, the writes that nobody
 * waits for in between go to IndexedDB at once, in their order and in one of its transactions.
 */
export function writePagesTogether(): void {
  const files = IDBContext.prototype;
  const { q: queue } = files;
  const gathering = new WeakMap<object, Batch>();

  files.q = function (work: Work, mode?: string, options: { durability?: string } = {}) {
    // Asynchronous work reads first, so what was written before must be there.
    const isPlainWrite = mode === 'rw' && work.constructor.name !== 'AsyncFunction';
    const batch = gathering.get(this);
    if (batch && isPlainWrite && batch.durability === options.durability) {
      batch.works.push(work);
      return batch.done;
    }
    gathering.delete(this);
    if (!isPlainWrite) return queue.call(this, work, mode, options);

    const works = [work];
    const writeAll = (stores: unknown) => {
      if (gathering.get(this)?.works === works) gathering.delete(this);
      return Promise.all(works.map((each) => each(stores)));
    };
    const done: Promise<unknown> = queue.call(this, writeAll, mode, options);
    gathering.set(this, { works, durability: options.durability, done });
    return done;
  };
}
