import type Pusher from 'pusher-js';
import type { ChannelAuthorizationCallback } from 'pusher-js';
import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { systemTimers, type Timers } from '../../time/timers';
import type { BroadcastConfig } from '../start-up/start-up-data';
import { authorizeChannel } from './channel-authorization';
import type { CollabSocket } from './collab-socket';
import { createJoinRetries } from './join-retries';
import { presenceChannelOf, privateChannelOf, type JoinedPresenceChannel } from './live-channels';

/**
 * The states in which the connection is down. From "disconnected" the client never connects again by itself,
 * in "unavailable" its pauses keep growing, and in "failed" it gave up.
 */
export const DROPPED_STATES: ReadonlySet<string> = new Set(['disconnected', 'unavailable', 'failed']);

export interface LiveSocketParts {
  config: BroadcastConfig;
  http: Pick<HttpClient, 'json'>;
  Pusher: typeof Pusher;
  timers?: Pick<Timers, 'after'>;
}

/** The page's live connection: a WebSocket of the Pusher protocol, its channels authorized by the page. */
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
    // Without a connection this does nothing, and the next connection joins every channel anyway.
    if (channel && !channel.subscriptionCancelled) pusher.subscribe(channelName);
  }, timers);

  // Goes through the page's client, so that it bears the access token of the moment, a renewed one too.
  const authorize = async (socketId: string, channelName: string, done: ChannelAuthorizationCallback) => {
    if (!site) return done(new Error('The socket is closed.'), null);
    try {
      const body = { socket_id: socketId, channel_name: channelName };
      done(null, await call(site, { ...authorizeChannel, path: authEndpoint }, { body }));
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
    channelAuthorization: {
      transport: 'ajax',
      endpoint: authEndpoint,
      customHandler: ({ socketId, channelName }, done) => void authorize(socketId, channelName, done),
    },
  });

  return {
    join: (name) => privateChannelOf(pusher.subscribe(`private-${name}`)),
    joinPresence: (name) =>
      presenceChannelOf(pusher.subscribe(`presence-${name}`) as unknown as JoinedPresenceChannel),

    leave(name) {
      for (const fullName of [`private-${name}`, `presence-${name}`]) {
        // A channel left while it is still being joined lives on in the client, its listeners with it.
        pusher.channel(fullName)?.unbind_all();
        pusher.unsubscribe(fullName);
        retries.forget(fullName);
      }
    },

    socketId: () => (pusher.connection.state === 'connected' ? pusher.connection.socket_id : undefined),

    disconnect() {
      // The library keeps every client that it ever made, so this one lets go of all that it leads to.
      site = null;
      retries.forgetAll();
      pusher.disconnect();
      for (const channel of pusher.allChannels()) channel.unbind_all();
    },

    resume() {
      if (!site || !DROPPED_STATES.has(pusher.connection.state)) return;
      // `connect` does nothing while the client waits for its next try, so it is disconnected first.
      pusher.disconnect();
      pusher.connect();
    },
  };
}
