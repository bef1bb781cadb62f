/*
 * Takes WebSocket upgrades on one path, checks the token in the client's set-up, and streams BSON
 * lines until the token ends, the client leaves or it is cut. A request goes from `upgrade`
 * through `serveStream` to `follow`, which picks the buckets and lets `syncLines` turn them into
 * lines. All connections share the buckets and the `connections` set: after a table write, the
 * buckets call `onChange`, which wakes the connections to look for what they lack. `refuse` has to
 * find the token's holder before `follow` does anything.
 */
import { BSON } from 'bson';
import type { IncomingMessage, Server } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import type { Site } from '../../kit/site';
import type { StreamParameters, SyncStream } from '../../kit/sync-stream';
import type { Database } from '../database';
import type { Bucket } from './bucket';
import { createStreamBuckets } from './stream-buckets';
import { serveStream, type StreamRequest } from './stream-socket';
import { syncLines, type FollowedBucket, type SyncLine, type SyncRequest } from './sync-lines';

const PATH = '/sync/stream';
/** The clients give up a connection on which nothing came for 30 seconds. */
const SIGN_OF_LIFE_MS = 20_000;
/**
 * Taken when neither the request nor the stream names a priority. A higher number is sent later.
 */
const LOWEST_PRIORITY = 3;
/** The real service refuses a client that asks for more, and sends it nothing at all. */
const MOST_BUCKETS = 1000;

export interface SyncServiceOptions {
  server: Server;
  site: Site;
  database: Database;
  streams: Map<string, SyncStream>;
  onFault(error: unknown): void;
}

interface TokenHolder {
  personId: string;
  endsAt: number;
}

export interface SyncService {
  /** What each connection asked for, the last one last. */
  asked: SyncRequest[];
  connections(): number;
  /** Lets the sync lag behind: until `release`, clients stay connected but get no later write. */
  hold(): void;
  release(): void;
  /** Cuts every connection and takes none until `resume`. */
  pause(): void;
  resume(): void;
  /** Sends a line to every client, for instance that its token ends soon. */
  say(line: SyncLine): void;
  close(): void;
}

/** Keeps the clients' databases in step with the site's tables, in the protocol that their client speaks. */
export function createSyncService(options: SyncServiceOptions): SyncService {
  const { server, site, database, onFault } = options;
  const { now } = site;
  const declared = options.streams;
  // The checkpoint lists these names first and in this order, so an index into this array is also
  // the `default` index that the client resolves.
  const defaults = [...declared].filter(([, { isDefault }]) => isDefault).map(([name]) => name);
  const sockets = new WebSocketServer({ noServer: true });
  // `said` keeps lines until the connection's loop takes them. `wake` is replaced at each wait,
  // and calling an old one does nothing, since its promise has settled.
  const connections = new Set<{ wake(): void; said: SyncLine[] }>();
  const asked: SyncRequest[] = [];
  const buckets = createStreamBuckets({
    site,
    database,
    onChange: () => connections.forEach((connection) => connection.wake()),
  });
  let paused = false;

  const bucketFor = (personId: string, name: string, parameters: StreamParameters | null) =>
    buckets.bucketFor(name, declared.get(name)!, personId, parameters ?? {});

  // Returns one entry for each bucket, even if it is asked for twice. A default stream of priority
  // 3 that is also subscribed without parameters at priority 1 gives one entry with priority 1 and
  // the subscriptions `{ default: 0 }` and `{ sub: 0 }`, if it is first in both lists.
  function bucketsAskedFor(personId: string, { streams }: SyncRequest): FollowedBucket[] {
    const followed = new Map<Bucket, FollowedBucket>();
    const add = (
      name: string,
      parameters: StreamParameters | null,
      subscription: FollowedBucket['subscriptions'][number],
      wantedPriority?: number | null,
    ) => {
      const bucket = bucketFor(personId, name, parameters);
      const priority = wantedPriority ?? declared.get(name)!.priority ?? LOWEST_PRIORITY;
      const held = followed.get(bucket) ?? { bucket, priority, subscriptions: [] };
      held.priority = Math.min(held.priority, priority);
      held.subscriptions.push(subscription);
      followed.set(bucket, held);
    };
    // Streams in `otherNames` are skipped without a fault. `place` still counts them, so the
    // indexes of the streams after them stay right.
    const { otherNames } = site.settings;
    if (streams.include_defaults)
      for (const [place, stream] of defaults.entries())
        if (!otherNames.includes(stream)) add(stream, null, { default: place });
    for (const [place, { stream, parameters, override_priority }] of streams.subscriptions.entries()) {
      if (otherNames.includes(stream)) continue;
      if (declared.has(stream)) add(stream, parameters, { sub: place }, override_priority);
      // The real service counts such a stream as synced and empty, so a misspelt name would go unnoticed.
      else onFault(new Error(`No feature declares the sync stream "${stream}".`));
    }
    return [...followed.values()];
  }

  async function follow({ personId, endsAt }: TokenHolder, stream: StreamRequest): Promise<void> {
    const request = JSON.parse(stream.data.toString()) as SyncRequest;
    asked.push(request);
    const followed = bucketsAskedFor(personId, request);
    // Counts different buckets, not subscriptions; exactly 1000 still pass. Returning here makes
    // `serveStream` close the socket.
    if (followed.length > MOST_BUCKETS)
      return stream.refuse(`[PSYNC_S2001] Too many buckets: ${followed.length} (limit of ${MOST_BUCKETS})`);
    const named = request.streams.subscriptions
      .map((each) => each.stream)
      .filter((name) => declared.has(name));

    const connection = { wake() {}, said: [] as SyncLine[] };
    // Registered before the first line is made, so that a line said during the first checkpoint is
    // queued and not lost.
    connections.add(connection);
    const lines = syncLines({
      request,
      followed,
      streams: [...new Set([...defaults, ...named])].map((name) => ({
        name,
        is_default: defaults.includes(name),
      })),
      lastOpId: buckets.lastOpId,
      // Rounds down, so the last 999 ms already count as 0, which is the value that ends
      // `syncLines`.
      secondsLeft: () => Math.max(0, Math.floor((endsAt - now()) / 1000)),
      // Empties the array in place, because `say` goes on pushing to the same one.
      takeSaidLines: () => connection.said.splice(0),
      wait: () =>
        new Promise<void>((resolve) => {
          // A line may be said while the lines before it are still being sent, when nothing waits
          // to be woken. Without this check it would lie there until the next wake or sign of
          // life.
          if (connection.said.length > 0) return resolve();
          const timer = setTimeout(resolve, SIGN_OF_LIFE_MS);
          connection.wake = () => {
            clearTimeout(timer);
            resolve();
          };
          // Ends the wait as soon as the client goes. The loop then makes one more line, `send`
          // returns false, and the connection is removed.
          void stream.gone.then(connection.wake);
        }),
    });
    try {
      // The next line is made only after the client took this one, so a slow client holds back its
      // own generator and no other.
      for await (const line of lines) if (!(await stream.send(BSON.serialize(line)))) return;
    } finally {
      connections.delete(connection);
    }
  }

  const upgrade = (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    // Leaves the socket untouched, so that another upgrade listener of the same server can take
    // it.
    if (request.url?.split('?')[0] !== PATH) return;
    if (paused) return void socket.destroy();
    sockets.handleUpgrade(request, socket, head, (client) => {
      // Belongs to this one socket: `refuse` sets it at the set-up, and `follow` reads it when the
      // request comes.
      let holder: TokenHolder | null = null;
      serveStream(client, {
        onFault,
        refuse(setup) {
          const { token } = JSON.parse(setup.toString()) as { token?: string };
          holder = site.syncTokens.check(token?.replace(/^Token /, '') ?? '');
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
    hold: buckets.hold,
    release: buckets.release,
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
    // Stops taking upgrades before it cuts the clients; the HTTP server itself stays open.
    close() {
      server.off('upgrade', upgrade);
      cutAll();
    },
  };
}
