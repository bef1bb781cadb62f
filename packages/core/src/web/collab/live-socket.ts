import type Pusher from 'pusher-js';
import type { ChannelAuthorizationCallback } from 'pusher-js';
import { callAt } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { systemTimers, type Timers } from '../../time/timers';
import type { BroadcastConfig } from '../start-up/start-up-data';
import { authorizeChannelEndpoint } from './channel-authorization';
import type { CollabSocket } from './collab-socket';
import { createJoinRetries } from './join-retries';
import { presenceChannelOf, privateChannelOf, type JoinedPresenceChannel } from './live-channels';

/**
 * The library tries to connect every 15 seconds at first, and then waits up to a minute, while the agent's requests for
 * this computer wait too. So after this time, it begins anew.
 */
export const BEGIN_ANEW_MS = 30_000;

export interface LiveSocketParts {
  config: BroadcastConfig;
  http: Pick<HttpClient, 'json'>;
  Pusher: typeof Pusher;
  timers?: Pick<Timers, 'after'>;
}

/**
 * The page's live connection. It uses the Pusher protocol over a WebSocket, and the page requests the authorization for
 * each channel.
 */
export function createLiveSocket({
  config,
  http,
  Pusher,
  timers = systemTimers,
}: LiveSocketParts): CollabSocket {
  const { key, wsHost, wsPort, forceTLS, authEndpoint } = config;
  let site: typeof http | null = http;

  const retries = createJoinRetries((channelName) => {
    const channel = pusher.channel(channelName);
    // Does nothing without a connection. The next connection joins all channels anyway.
    if (channel && !channel.subscriptionCancelled) pusher.subscribe(channelName);
  }, timers);

  // Uses the page's HTTP client, so that the request has the current access token.
  const authorize = async (socketId: string, channelName: string, done: ChannelAuthorizationCallback) => {
    if (!site) return done(new Error('The socket is closed.'), null);
    try {
      const body = { socket_id: socketId, channel_name: channelName };
      done(null, await callAt(site, authorizeChannelEndpoint, authEndpoint, { body }));
      retries.forget(channelName);
    } catch (error) {
      if (site) retries.failed(channelName, error);
      done(error instanceof Error ? error : new Error(String(error)), null);
    }
  };

  const pusher = new Pusher(key, {
    cluster: '',
    wsHost,
    wsPort,
    wssPort: wsPort,
    forceTLS,
    enabledTransports: ['ws', 'wss'],
    unavailableTimeout: BEGIN_ANEW_MS,
    channelAuthorization: {
      transport: 'ajax',
      endpoint: authEndpoint,
      customHandler: ({ socketId, channelName }, done) => void authorize(socketId, channelName, done),
    },
  });

  const socket: CollabSocket = {
    join: (name) => privateChannelOf(pusher.subscribe(`private-${name}`)),
    joinPresence: (name) =>
      presenceChannelOf(pusher.subscribe(`presence-${name}`) as unknown as JoinedPresenceChannel),

    leave(name) {
      for (const fullName of [`private-${name}`, `presence-${name}`]) {
        // If a channel is left while it is still being joined, the library keeps it with its listeners.
        pusher.channel(fullName)?.unbind_all();
        pusher.unsubscribe(fullName);
        retries.forget(fullName);
      }
    },

    socketId() {
      const { state, socket_id: id } = pusher.connection;
      // For a second after a connection was lost, the state is still "connected", but there is no connection.
      const connection: unknown = pusher.connection.connection;
      return state === 'connected' && connection ? id : undefined;
    },

    disconnect() {
      // The library keeps every client for ever, so the references to other objects are removed.
      site = null;
      retries.forgetAll();
      pusher.disconnect();
      for (const channel of pusher.allChannels()) channel.unbind_all();
    },

    resume() {
      if (!site || pusher.connection.state === 'connected') return;
      // `connect` does nothing while the client waits for its next try, so `disconnect` is called first.
      pusher.disconnect();
      pusher.connect();
    },
  };
  pusher.connection.bind('unavailable', socket.resume);
  return socket;
}
