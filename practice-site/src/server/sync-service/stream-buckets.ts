import type { Site } from '../../kit/site';
import type { StreamParameters, SyncStream } from '../../kit/sync-stream';
import type { Database } from '../database';
import { createBucket, type Bucket } from './bucket';

export interface StreamBucketsParts {
  site: Site;
  database: Database;
  /** Called when buckets may have new operations. */
  onChange(): void;
}

/** One bucket for each stream, person and set of parameters, kept in step with the tables that the stream reads. */
export function createStreamBuckets({ site, database, onChange }: StreamBucketsParts) {
  const buckets = new Map<string, { bucket: Bucket; reads: Set<string>; refresh(): void }>();
  const changedTables = new Set<string>();
  // A restarted site no longer has the operations that it sent before. So its buckets get new names, and the clients
  // load everything again.
  const run = site.now().toString(36);
  let lastOpId = site.now() * 1000;
  let isHeld = false;

  const publish = () => {
    if (isHeld) return;
    const changed = [...changedTables];
    changedTables.clear();
    for (const { reads, refresh } of buckets.values()) if (changed.some((name) => reads.has(name))) refresh();
    onChange();
  };

  database.onWrite((table) => {
    if (changedTables.size === 0) site.after(site.settings.syncLagMs, publish);
    changedTables.add(table);
  });

  return {
    bucketFor(
      streamName: string,
      stream: SyncStream,
      personId: string,
      parameters: StreamParameters,
    ): Bucket {
      const name = [run, streamName, personId, JSON.stringify(parameters)].join('|');
      const known = buckets.get(name);
      if (known) return known.bucket;

      const bucket = createBucket(name, () => ++lastOpId);
      const reads = new Set<string>();
      const refresh = () =>
        bucket.update(database.noteReads(reads, () => stream.rows(site, personId, parameters)));
      refresh();
      buckets.set(name, { bucket, reads, refresh });
      return bucket;
    },
    lastOpId: () => lastOpId,
    hold() {
      isHeld = true;
    },
    release() {
      isHeld = false;
      publish();
    },
  };
}
