import { checksumOf, type Bucket, type Operation } from './bucket';
import { wireRow } from './wire-row';

const ROWS_A_LINE = 1000;

/** One line of the sync protocol. */
export type SyncLine = Record<string, unknown>;

export interface SyncRequest {
  /** How far the client is with each bucket that it holds. */
  buckets: { name: string; after: string }[];
  streams: {
    include_defaults: boolean;
    subscriptions: {
      stream: string;
      parameters: Record<string, unknown> | null;
      override_priority?: number | null;
    }[];
  };
}

export interface FollowedBucket {
  bucket: Bucket;
  /** 1 is sent first. The client shows the rows of one priority before those of the next have come. */
  priority: number;
  /**
   * What the client gets the bucket for: `default` is an index of the checkpoint's streams, `sub` one of the request's
   * subscriptions.
   */
  subscriptions: ({ default: number } | { sub: number })[];
}

export interface LinesOptions {
  followed: FollowedBucket[];
  streams: { name: string; is_default: boolean }[];
  request: SyncRequest;
  lastOpId(): number;
  secondsLeft(): number;
  /** Returns the lines that `SyncService.say` was given since the last call. */
  takeSaidLines(): SyncLine[];
  /** Settles at the next change, or when it is time for a sign of life. */
  wait(): Promise<void>;
}

/** Everything that one connection is sent: what it lacks at first, then each change, until its token ends. */
export async function* syncLines(options: LinesOptions): AsyncGenerator<SyncLine, void> {
  const { followed, streams, request, lastOpId, secondsLeft, takeSaidLines, wait } = options;
  const sent = new Map(
    followed.map(({ bucket }) => {
      const held = request.buckets.find(({ name }) => name === bucket.name);
      return [bucket, Number(held?.after ?? 0)];
    }),
  );
  const behind = () => followed.filter(({ bucket }) => bucket.lastOpId() > sent.get(bucket)!);

  /** A checkpoint counts as synced once it is complete, also when it brought nothing new. */
  function* checkpoint(
    head: (described: unknown[], last_op_id: string) => SyncLine,
    included: FollowedBucket[],
  ) {
    const last_op_id = String(lastOpId());
    const changes = included
      .map(({ bucket, priority }) => ({ bucket, priority, operations: bucket.after(sent.get(bucket)!) }))
      .toSorted((one, other) => one.priority - other.priority);
    yield head(included.map(describe), last_op_id);
    for (const [place, { bucket, priority, operations }] of changes.entries()) {
      yield* dataLines(bucket.name, sent.get(bucket)!, operations);
      sent.set(bucket, operations.at(-1)?.opId ?? sent.get(bucket)!);
      const next = changes[place + 1];
      if (next && next.priority > priority) yield { partial_checkpoint_complete: { last_op_id, priority } };
    }
    yield { checkpoint_complete: { last_op_id } };
  }

  yield* checkpoint(
    (buckets, last_op_id) => ({
      checkpoint: {
        last_op_id,
        write_checkpoint: null,
        buckets,
        streams: streams.map((stream) => ({ ...stream, errors: [] })),
      },
    }),
    followed,
  );
  for (;;) {
    yield* takeSaidLines();
    const token_expires_in = secondsLeft();
    yield { token_expires_in };
    if (token_expires_in === 0) return;

    if (behind().length === 0) await wait();
    const changed = behind();
    if (changed.length > 0)
      yield* checkpoint(
        (updated_buckets, last_op_id) => ({
          checkpoint_diff: { last_op_id, write_checkpoint: null, updated_buckets, removed_buckets: [] },
        }),
        changed,
      );
  }
}

function describe({ bucket, priority, subscriptions }: FollowedBucket) {
  return {
    bucket: bucket.name,
    checksum: bucket.checksum(),
    count: bucket.count(),
    priority,
    subscriptions,
  };
}

function* dataLines(bucket: string, after: number, operations: Operation[]): Generator<SyncLine> {
  let from = after;
  for (let start = 0; start < operations.length; start += ROWS_A_LINE) {
    const part = operations.slice(start, start + ROWS_A_LINE);
    const last = part.at(-1)!.opId;
    yield {
      data: {
        bucket,
        after: String(from),
        has_more: start + ROWS_A_LINE < operations.length,
        next_after: String(last),
        data: part.map(operationLine),
      },
    };
    from = last;
  }
}

function operationLine({ opId, table, id, row }: Operation) {
  const line = {
    op_id: String(opId),
    object_type: table,
    object_id: id,
    subkey: id,
    checksum: checksumOf(opId),
  };
  return row ? { ...line, op: 'PUT', data: JSON.stringify(wireRow(row)) } : { ...line, op: 'REMOVE' };
}
