import type { HttpClient } from '../../http/http-client';
import type { Timers } from '../../time/timers';
import type { BroadcastConfig } from '../start-up/start-up-data';
import type { CollabSocket } from './collab-socket';

/** Creates the page's live connection. The WebSocket client is only loaded when this is called. */
export async function createWorkspaceSocket(
  config: BroadcastConfig,
  http: Pick<HttpClient, 'json'>,
  timers?: Pick<Timers, 'after'>,
): Promise<CollabSocket> {
  const [{ default: Pusher }, { createLiveSocket }] = await Promise.all([
    import('pusher-js'),
    import('./live-socket'),
  ]);
  return createLiveSocket({ config, http, Pusher, timers });
}
