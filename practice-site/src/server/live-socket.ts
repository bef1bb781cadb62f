import { createHmac, randomBytes, randomInt, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage, Server } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer, type WebSocket } from 'ws';

export interface LiveMember {
  id: string;
  info: Record<string, unknown>;
}

/** The site's broadcaster: a WebSocket of the Pusher protocol with private and presence channels. */
export interface LiveSocket {
  /** The application key that clients connect with. */
  key: string;
  /** The signed record with which a connection may join a channel. It joins a presence channel as `member`. */
  authorize(socketId: string, fullName: string, member?: LiveMember): ChannelAuthorization;
  /**
   * Sends an event to everybody on the channel, whose name is given without the protocol's prefix. The event may have
   * the leading dot with which clients listen for it: the dot is not sent.
   */
  broadcast(channel: string, event: string, data: unknown, exceptSocketId?: string | null): void;
  /** The full names of the channels somebody is on. */
  channels(): string[];
  /** Cuts every connection, as happens when a site restarts. */
  cut(): void;
  /** Cuts every connection and takes none until `resume`. */
  pause(): void;
  resume(): void;
  /** How often clients have tried in vain to connect. */
  refusals(): number;
  close(): void;
}

export interface ChannelAuthorization {
  auth: string;
  channel_data?: string;
}

interface Connection {
  socketId: string;
  client: WebSocket;
  /** The joined channels by full name. For a presence channel, with the member as whom the connection joined. */
  joined: Map<string, LiveMember | null>;
}

const ACTIVITY_SECONDS = 30;
const UNKNOWN_KEY = 4001;
/** A real server passed on a client event of 50 kB, and dropped one of 200 kB without a word. */
const LARGEST_MESSAGE_BYTES = 100_000;

export function createLiveSocket({ server, key }: { server: Server; key: string }): LiveSocket {
  const secret = randomBytes(32);
  const sockets = new WebSocketServer({ noServer: true });
  const connections = new Set<Connection>();
  let isPaused = false;
  let refusals = 0;

  const signatureOf = (socketId: string, fullName: string, channelData: string | undefined) => {
    const text = [socketId, fullName, channelData].filter((part) => part !== undefined).join(':');
    return `${key}:${createHmac('sha256', secret).update(text).digest('hex')}`;
  };

  const connectionsOn = (fullName: string) => [...connections].filter(({ joined }) => joined.has(fullName));
  const membersOf = (fullName: string) =>
    new Map(
      connectionsOn(fullName).map(({ joined }) => [joined.get(fullName)!.id, joined.get(fullName)!.info]),
    );

  const join = (
    connection: Connection,
    asked: { channel?: string; auth?: string; channel_data?: string },
  ) => {
    const { channel: fullName = '', auth = '', channel_data: channelData } = asked;
    if (connection.joined.has(fullName)) return;
    if (!isSame(auth, signatureOf(connection.socketId, fullName, channelData))) {
      return say(connection, 'pusher:subscription_error', { type: 'AuthError', status: 401 }, fullName);
    }
    if (!isPresence(fullName)) {
      connection.joined.set(fullName, null);
      return say(connection, 'pusher_internal:subscription_succeeded', {}, fullName);
    }

    const { user_id: id, user_info: info } = JSON.parse(channelData!) as {
      user_id: string;
      user_info: Record<string, unknown>;
    };
    const isNew = !membersOf(fullName).has(id);
    connection.joined.set(fullName, { id, info });
    const members = membersOf(fullName);
    const presence = { ids: [...members.keys()], hash: Object.fromEntries(members), count: members.size };
    say(connection, 'pusher_internal:subscription_succeeded', { presence }, fullName);
    if (!isNew) return;
    for (const other of connectionsOn(fullName)) {
      if (other !== connection)
        say(other, 'pusher_internal:member_added', { user_id: id, user_info: info }, fullName);
    }
  };

  const leave = (connection: Connection, fullName: string) => {
    const member = connection.joined.get(fullName);
    connection.joined.delete(fullName);
    // A member with another window open is still there.
    if (!member || membersOf(fullName).has(member.id)) return;
    for (const other of connectionsOn(fullName))
      say(other, 'pusher_internal:member_removed', { user_id: member.id }, fullName);
  };

  const answer = (connection: Connection, message: ClientMessage) => {
    const { event, data, channel = '' } = message;
    if (event === 'pusher:ping') return say(connection, 'pusher:pong', {});
    if (event === 'pusher:subscribe') return join(connection, data as object);
    if (event === 'pusher:unsubscribe')
      return leave(connection, (data as { channel?: string }).channel ?? '');
    if (!event.startsWith('client-') || !connection.joined.has(channel)) return;
    const sender = connection.joined.get(channel);
    for (const { client } of connectionsOn(channel)) {
      if (client !== connection.client)
        client.send(JSON.stringify({ event, channel, data, ...(sender && { user_id: sender.id }) }));
    }
  };

  const serve = (client: WebSocket, asksForKey: string) => {
    const socketId = `${randomInt(1e9)}.${randomInt(1e9)}`;
    const connection: Connection = { socketId, client, joined: new Map() };
    if (asksForKey !== key) {
      say(connection, 'pusher:error', { code: UNKNOWN_KEY, message: 'Application does not exist' });
      return client.close(UNKNOWN_KEY);
    }
    connections.add(connection);
    client.on('message', (bytes: Buffer) => {
      if (bytes.length <= LARGEST_MESSAGE_BYTES)
        answer(connection, JSON.parse(bytes.toString()) as ClientMessage);
    });
    client.on('close', () => {
      for (const fullName of [...connection.joined.keys()]) leave(connection, fullName);
      connections.delete(connection);
    });
    say(connection, 'pusher:connection_established', {
      socket_id: socketId,
      activity_timeout: ACTIVITY_SECONDS,
    });
  };

  const upgrade = (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    const asked = /^\/app\/([^/?]+)/.exec(request.url ?? '');
    if (asked && isPaused) {
      socket.destroy();
      refusals += 1;
    } else if (asked) sockets.handleUpgrade(request, socket, head, (client) => serve(client, asked[1]!));
  };
  server.on('upgrade', upgrade);

  const live: LiveSocket = {
    key,
    authorize(socketId, fullName, member) {
      const channelData = member && JSON.stringify({ user_id: member.id, user_info: member.info });
      return {
        auth: signatureOf(socketId, fullName, channelData),
        ...(channelData !== undefined && { channel_data: channelData }),
      };
    },
    broadcast(channel, listenedFor, data, exceptSocketId) {
      const event = listenedFor.replace(/^\./, '');
      for (const fullName of [`private-${channel}`, `presence-${channel}`]) {
        for (const connection of connectionsOn(fullName))
          if (connection.socketId !== exceptSocketId) say(connection, event, data, fullName);
      }
    },
    channels: () => [...new Set([...connections].flatMap(({ joined }) => [...joined.keys()]))],
    cut() {
      for (const client of sockets.clients) client.terminate();
    },
    pause() {
      isPaused = true;
      live.cut();
    },
    resume() {
      isPaused = false;
    },
    refusals: () => refusals,
    close() {
      server.off('upgrade', upgrade);
      live.cut();
    },
  };
  return live;
}

interface ClientMessage {
  event: string;
  channel?: string;
  data?: unknown;
}

export const isPresence = (fullName: string) => fullName.startsWith('presence-');

/** The protocol writes the server's data as a text inside the message. */
const say = ({ client }: Connection, event: string, data: unknown, channel?: string) =>
  client.send(JSON.stringify({ event, channel, data: JSON.stringify(data) }));

function isSame(given: string, right: string): boolean {
  const [one, other] = [Buffer.from(given), Buffer.from(right)];
  return one.length === other.length && timingSafeEqual(one, other);
}
