import { BSON } from 'bson';
import type { Server } from 'node:http';
import { WebSocketServer } from 'ws';
import type { SiteTables } from '../tables';
import { checksumOf, createBucket, type Bucket, type Operation } from './bucket';
import { serveStream, type StreamRequest } from './stream-socket';
import { SYNC_STREAMS, type StreamParameters, type SyncStream } from './sync-streams';

const PATH = '/sync/stream';
const ROWS_A_LINE = 1000;
/** The clients give up a connection on which nothing came for 30 seconds. */
const KEEP_ALIVE_MS = 20_000;

export interface SyncServiceOptions {
  server: Server;
  tables: SiteTables;
  /** Whose token it is and when it ends, or null when it is none. */
  check(token: string): { personId: string; endsAt: number } | null;
  now(): number;
  streams?: Record<string, SyncStream>;
}

export interface SyncService {
  /** What each connection asked for, the last one last. */
  asked: SyncRequest[];
  connections(): number;
  /** Cuts every connection and takes none until `resume`. */
  pause(): void;
  resume(): void;
  /** Says a line to every client, for instance that its token ends soon. */
  say(line: Record<string, unknown>): void;
  close(): void;
}

export interface SyncRequest {
  buckets: { name: string; after: string }[];
  streams: {
    include_defaults: boolean;
    subscriptions: { stream: string; parameters: StreamParameters | null }[];
  };
}

interface Followed {
  bucket: Bucket;
  subscriptions: ({ default: number } | { sub: number })[];
}

/** Keeps the clients' databases in step with the site's tables, in the protocol that their client speaks. */
export function createSyncService(options: SyncServiceOptions): SyncService {
  const { server, tables, check, now, streams = SYNC_STREAMS } = options;
  const sockets = new WebSocketServer({ noServer: true });
  const buckets = new Map<string, { bucket: Bucket; refresh(): void }>();
  const connections = new Set<{ wake(): void; said: Record<string, unknown>[] }>();
  const asked: SyncRequest[] = [];
  const changed = new Set<keyof SiteTables>();
  // Buckets of an earlier run are other buckets: their operations are gone with it.
  const run = now().toString(36);
  let lastOpId = now() * 1000;
  let paused = false;

  const stopListening = (Object.keys(tables) as (keyof SiteTables)[]).map((name) =>
    tables[name].onChange(() => {
      if (changed.size === 0) setTimeout(tellChanges, 5);
      changed.add(name);
    }),
  );

  const tellChanges = () => {
    const names = new Set(changed);
    changed.clear();
    for (const [name, { refresh }] of buckets)
      if (streams[streamNameOf(name)]!.reads.some((table) => names.has(table))) refresh();
    for (const connection of connections) connection.wake();
  };

  const bucketFor = (personId: string, stream: string, parameters: StreamParameters | null): Bucket => {
    const name = [run, stream, personId, JSON.stringify(parameters ?? {})].join('|');
    let held = buckets.get(name);
    if (!held) {
      const bucket = createBucket(name, () => ++lastOpId);
      const refresh = () => bucket.tell(streams[stream]!.rows(tables, personId, parameters ?? {}));
      refresh();
      held = { bucket, refresh };
      buckets.set(name, held);
    }
    return held.bucket;
  };

  const followedBy = (personId: string, request: SyncRequest): { followed: Followed[]; names: string[] } => {
    const defaults = Object.keys(streams).filter((name) => streams[name]!.isDefault);
    const subscriptions = request.streams.subscriptions;
    const followed = new Map<Bucket, Followed>();
    const follow = (bucket: Bucket, subscription: Followed['subscriptions'][number]) => {
      const held = followed.get(bucket) ?? { bucket, subscriptions: [] };
      held.subscriptions.push(subscription);
      followed.set(bucket, held);
    };
    if (request.streams.include_defaults)
      for (const [index, name] of defaults.entries())
        follow(bucketFor(personId, name, null), { default: index });
    for (const [index, { stream, parameters }] of subscriptions.entries())
      if (streams[stream]) follow(bucketFor(personId, stream, parameters), { sub: index });
    const named = subscriptions.map(({ stream }) => stream).filter((name) => streams[name]);
    return { followed: [...followed.values()], names: [...new Set([...defaults, ...named])] };
  };

  async function follow(
    { personId, endsAt }: { personId: string; endsAt: number },
    stream: StreamRequest,
  ): Promise<void> {
    const request = JSON.parse(stream.data.toString()) as SyncRequest;
    asked.push(request);
    const { followed, names } = followedBy(personId, request);
    const sent = new Map(
      followed.map(({ bucket }) => {
        const before = request.buckets.find(({ name }) => name === bucket.name);
        return [bucket, Number(before?.after ?? 0)];
      }),
    );
    const say = (line: Record<string, unknown>) => stream.send(BSON.serialize(line));

    let wake = () => {};
    const connection = { wake: () => wake(), said: [] as Record<string, unknown>[] };
    connections.add(connection);
    try {
      for (let first = true; ; first = false) {
        const updated = followed.filter(({ bucket }) => first || bucket.lastOpId() > sent.get(bucket)!);
        if (updated.length > 0) {
          const last_op_id = String(lastOpId);
          const changes = updated.map(({ bucket }) => ({
            bucket,
            operations: bucket.after(sent.get(bucket)!),
          }));
          const described = updated.map(describe);
          const head = first
            ? {
                checkpoint: {
                  last_op_id,
                  write_checkpoint: null,
                  buckets: described,
                  streams: names.map((name) => ({
                    name,
                    is_default: streams[name]!.isDefault === true,
                    errors: [],
                  })),
                },
              }
            : {
                checkpoint_diff: {
                  last_op_id,
                  write_checkpoint: null,
                  updated_buckets: described,
                  removed_buckets: [],
                },
              };
          if (!(await say(head))) return;
          for (const { bucket, operations } of changes) {
            for (const line of dataLines(bucket.name, sent.get(bucket)!, operations))
              if (!(await say(line))) return;
            sent.set(bucket, operations.at(-1)?.opId ?? sent.get(bucket)!);
          }
          if (!(await say({ checkpoint_complete: { last_op_id } }))) return;
        }
        for (const line of connection.said.splice(0)) if (!(await say(line))) return;
        const token_expires_in = Math.max(0, Math.floor((endsAt - now()) / 1000));
        if (!(await say({ token_expires_in })) || token_expires_in === 0) return;

        const isBehind = followed.some(({ bucket }) => bucket.lastOpId() > sent.get(bucket)!);
        if (isBehind || connection.said.length > 0) continue;
        await new Promise<void>((resolve) => {
          const timer = setTimeout(resolve, KEEP_ALIVE_MS);
          wake = () => {
            clearTimeout(timer);
            resolve();
          };
          void stream.gone.then(wake);
        });
      }
    } finally {
      connections.delete(connection);
    }
  }

  const upgrade = (
    request: Parameters<typeof sockets.handleUpgrade>[0],
    socket: Parameters<typeof sockets.handleUpgrade>[1],
    head: Buffer,
  ) => {
    if (request.url?.split('?')[0] !== PATH) return;
    if (paused) return void socket.destroy();
    sockets.handleUpgrade(request, socket, head, (client) => {
      let person: ReturnType<typeof check> = null;
      serveStream(client, {
        refuse(setup) {
          const { token } = JSON.parse(setup.toString()) as { token?: string };
          person = check(token?.replace(/^Token /, '') ?? '');
          return person ? null : '[PSYNC_S2103] The token is refused.';
        },
        async follow(stream) {
          if (person) await follow(person, stream);
        },
      });
    });
  };
  server.on('upgrade', upgrade);

  const cutAll = () => {
    for (const client of sockets.clients) client.terminate();
  };

  return {
    asked,
    connections: () => connections.size,
    pause() {
      paused = true;
      cutAll();
    },
    resume() {
      paused = false;
    },
    say(line) {
      for (const connection of connections) {
        connection.said.push(line);
        connection.wake();
      }
    },
    close() {
      for (const stop of stopListening) stop();
      server.off('upgrade', upgrade);
      cutAll();
    },
  };
}

const streamNameOf = (bucketName: string) => bucketName.split('|')[1]!;

function describe({ bucket, subscriptions }: Followed) {
  return {
    bucket: bucket.name,
    checksum: bucket.checksum(),
    count: bucket.count(),
    priority: 3,
    subscriptions,
  };
}

function* dataLines(bucket: string, after: number, operations: Operation[]) {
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
  return row ? { ...line, op: 'PUT', data: columnsOf(row) } : { ...line, op: 'REMOVE' };
}

const columnsOf = (row: { id: string }) => JSON.stringify({ ...row, id: undefined });
