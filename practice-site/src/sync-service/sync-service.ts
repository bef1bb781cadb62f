/*
 * Streams table rows to clients over WebSockets that are opened on the given HTTP server. A
 * connection's token is checked first, then its request is turned into buckets, and the lines that
 * `syncLines` yields are sent as BSON. Buckets are shared between connections and number their
 * operations from one counter. A table change refreshes the buckets that read that table and then
 * wakes the connections, which otherwise wait for a line to say or for the timer.
 */
import { BSON } from 'bson';
import type { IncomingMessage, Server } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import type { SiteTables } from '../tables';
import { createBucket, type Bucket } from './bucket';
import { serveStream, type StreamRequest } from './stream-socket';
import { syncLines, type FollowedBucket, type SyncLine, type SyncRequest } from './sync-lines';
import { SYNC_STREAMS, type StreamParameters } from './sync-streams';

const PATH = '/sync/stream';
/** The clients give up a connection on which nothing came for 30 seconds. */
const SIGN_OF_LIFE_MS = 20_000;

const DEFAULT_STREAMS = Object.keys(SYNC_STREAMS).filter((name) => SYNC_STREAMS[name]!.isDefault);

export interface SyncServiceOptions {
  server: Server;
  tables: SiteTables;
  /** Whose token it is and when it ends, or null when it is none. */
  check(token: string): TokenHolder | null;
  now(): number;
}

interface TokenHolder {
  personId: string;
  endsAt: number;
}

export interface SyncService {
  /** What each connection asked for, the last one last. */
  asked: SyncRequest[];
  connections(): number;
  /** Cuts every connection and takes none until `resume`. */
  pause(): void;
  resume(): void;
  /** Says a line to every client, for instance that its token ends soon. */
  say(line: SyncLine): void;
  close(): void;
}

/** Keeps the clients' databases in step with the site's tables, in the protocol that their client speaks. */
export function createSyncService({ server, tables, check, now }: SyncServiceOptions): SyncService {
  const sockets = new WebSocketServer({ noServer: true });
  const buckets = new Map<string, { bucket: Bucket; stream: string; refresh(): void }>();
  const connections = new Set<{ wake(): void; said: SyncLine[] }>();
  const asked: SyncRequest[] = [];
  const changed = new Set<keyof SiteTables>();
  // Buckets of an earlier run are other buckets: their operations are gone with it.
  const run = now().toString(36);
  // Starting from the clock puts a later run above the ids of an earlier one, as long as that one
  // used fewer than 1000 ids per millisecond on average. With `now()` at 5000 the first operation
  // gets 5000001.
  let lastOpId = now() * 1000;
  let paused = false;

  const stopListening = (Object.keys(tables) as (keyof SiteTables)[]).map((name) =>
    tables[name].onChange(() => {
      // Only the first change of a burst starts the timer, so changes within those 5 ms are told
      // together.
      if (changed.size === 0) setTimeout(tellChanges, 5);
      changed.add(name);
    }),
  );

  function tellChanges() {
    // Copied before the set is cleared, so that a change from here on counts as the first of a new
    // burst and starts its own timer.
    const names = new Set(changed);
    changed.clear();
    for (const { stream, refresh } of buckets.values())
      if (SYNC_STREAMS[stream]!.reads.some((table) => names.has(table))) refresh();
    // Comes after the refreshes, so that a woken connection finds its buckets already up to date.
    for (const connection of connections) connection.wake();
  }

  function bucketFor(personId: string, stream: string, parameters: StreamParameters | null): Bucket {
    // Null parameters and `{}` give the same name and so the same bucket. The order of the keys
    // counts: `{"a":1,"b":2}` and `{"b":2,"a":1}` make two buckets.
    const name = [run, stream, personId, JSON.stringify(parameters ?? {})].join('|');
    const held = buckets.get(name);
    if (held) return held.bucket;
    const bucket = createBucket(name, () => ++lastOpId);
    const refresh = () => bucket.tell(SYNC_STREAMS[stream]!.rows(tables, personId, parameters ?? {}));
    refresh();
    buckets.set(name, { bucket, stream, refresh });
    return bucket;
  }

  function bucketsAskedFor(personId: string, { streams }: SyncRequest): FollowedBucket[] {
    // Keyed by bucket, so one that is asked for twice is followed once, with both reasons listed,
    // such as `{ default: 0 }` and `{ sub: 1 }`.
    const followed = new Map<Bucket, FollowedBucket>();
    const add = (bucket: Bucket, subscription: FollowedBucket['subscriptions'][number]) => {
      const held = followed.get(bucket) ?? { bucket, subscriptions: [] };
      held.subscriptions.push(subscription);
      followed.set(bucket, held);
    };
    if (streams.include_defaults)
      for (const [place, stream] of DEFAULT_STREAMS.entries())
        add(bucketFor(personId, stream, null), { default: place });
    // An unknown stream is skipped but keeps its place: if the first of two subscriptions is
    // unknown, the second is still `sub: 1`.
    for (const [place, { stream, parameters }] of streams.subscriptions.entries())
      if (SYNC_STREAMS[stream]) add(bucketFor(personId, stream, parameters), { sub: place });
    return [...followed.values()];
  }

  async function follow({ personId, endsAt }: TokenHolder, stream: StreamRequest): Promise<void> {
    const request = JSON.parse(stream.data.toString()) as SyncRequest;
    asked.push(request);
    const named = request.streams.subscriptions
      .map((each) => each.stream)
      .filter((name) => SYNC_STREAMS[name]);

    const connection = { wake() {}, said: [] as SyncLine[] };
    connections.add(connection);
    const lines = syncLines({
      request,
      followed: bucketsAskedFor(personId, request),
      streams: [...new Set([...DEFAULT_STREAMS, ...named])].map((name) => ({
        name,
        is_default: DEFAULT_STREAMS.includes(name),
      })),
      lastOpId: () => lastOpId,
      // Rounded down and never below zero: 1500 ms left gives 1, and a token that has ended gives
      // 0.
      secondsLeft: () => Math.max(0, Math.floor((endsAt - now()) / 1000)),
      // Empties the list while handing it over, so each line is taken once.
      takeSaid: () => connection.said.splice(0),
      wait: () =>
        new Promise<void>((resolve) => {
          // A line may be said while nobody waits, when `wake` has no wait to end; this check
          // keeps it from lying there until the timer.
          if (connection.said.length > 0) return resolve();
          const timer = setTimeout(resolve, SIGN_OF_LIFE_MS);
          connection.wake = () => {
            clearTimeout(timer);
            resolve();
          };
          // Ends the wait when the client leaves, so that the loop below need not sit out the
          // timer.
          void stream.gone.then(connection.wake);
        }),
    });
    try {
      // The next line is asked for only after the last one was sent. A failed send returns, which
      // also closes the generator and runs the `finally`.
      for await (const line of lines) if (!(await stream.send(BSON.serialize(line)))) return;
    } finally {
      connections.delete(connection);
    }
  }

  const upgrade = (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    // Upgrades on other paths are left untouched for the server's other listeners.
    if (request.url?.split('?')[0] !== PATH) return;
    if (paused) return void socket.destroy();
    sockets.handleUpgrade(request, socket, head, (client) => {
      // Belongs to this one socket: `refuse` fills it from the setup, and `follow` does nothing
      // while it is null.
      let holder: TokenHolder | null = null;
      serveStream(client, {
        refuse(setup) {
          const { token } = JSON.parse(setup.toString()) as { token?: string };
          holder = check(token?.replace(/^Token /, '') ?? '');
          return holder ? null : '[PSYNC_S2103] The token is refused.';
        },
        async follow(stream) {
          if (holder) await follow(holder, stream);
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
      // Set before the cut, so that a client which reconnects at once is turned away.
      paused = true;
      cutAll();
    },
    resume() {
      paused = false;
    },
    say(line) {
      for (const connection of connections) {
        // Pushed before the wake, so the line is there when the wait ends. Connections that open
        // later do not get it.
        connection.said.push(line);
        connection.wake();
      }
    },
    close() {
      // Drops the listeners on the tables and the server before cutting the clients. The HTTP
      // server itself keeps running, since the caller owns it.
      for (const stop of stopListening) stop();
      server.off('upgrade', upgrade);
      cutAll();
    },
  };
}
