/*
 * Shares one socket among its callers: the first `get` or `ready` starts the build, and later ones
 * join the same attempt. `get` answers at once, with null until the build has ended, while `ready`
 * waits. After `close`, the next call builds anew.
 */
import type { HttpClient } from '../../http/http-client';
import type { BroadcastConfig } from '../start-up/start-up-data';
import type { CollabSocket, SocketHolder } from './collab-socket';

export type BuildSocket = (config: BroadcastConfig, http: HttpClient) => Promise<CollabSocket>;

export function createSocketHolder(
  config: BroadcastConfig,
  http: HttpClient,
  build: BuildSocket,
): SocketHolder {
  let socket: CollabSocket | null = null;
  let attempt: Promise<CollabSocket> | null = null;

  const open = (): Promise<CollabSocket> => {
    const opening = build(config, http).then(
      (made) => {
        // `close` may have run during the build. The attempt then differs, and the late socket is
        // disconnected instead of kept.
        if (attempt === opening) socket = made;
        else made.disconnect();
        return made;
      },
      (error: unknown) => {
        // After a failure, the next caller tries again.
        if (attempt === opening) attempt = null;
        throw error;
      },
    );
    attempt = opening;
    return opening;
  };

  const holder: SocketHolder = {
    get() {
      holder.ready().catch(() => {});
      return socket;
    },
    ready: () => attempt ?? open(),
    current: () => socket,
    close() {
      socket?.disconnect();
      socket = null;
      attempt = null;
    },
  };
  return holder;
}
