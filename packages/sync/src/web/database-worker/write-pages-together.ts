// @ts-expect-error The package's types lack this class.
import { IDBContext } from '@journeyapps/wa-sqlite/src/examples/IDBBatchAtomicVFS.js';

type Work = (stores: unknown) => unknown;

interface Batch {
  works: Work[];
  durability: string | undefined;
  done: Promise<unknown>;
}

/**
 * By default, the layer between SQLite and IndexedDB waits for each page before it writes the next. With this,
 * consecutive writes for which nothing else waits are sent to IndexedDB at once, in their order and in one
 * transaction.
 */
export function writePagesTogether(): void {
  const files = IDBContext.prototype;
  const { q: queue } = files;
  const gathering = new WeakMap<object, Batch>();

  files.q = function (work: Work, mode?: string, options: { durability?: string } = {}) {
    // Asynchronous work begins with a read, so earlier writes must be complete.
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
