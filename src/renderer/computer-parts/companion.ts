import type { HttpClient } from '@velmora/core/http/http-client';
import type { SocketHolder } from '@velmora/core/web/collab/collab-socket';
import type { StartUpData } from '@velmora/core/web/start-up/start-up-data';

/** Work that runs next to the Workspace Shell. Returns the function that stops it. */
export type Companion = (shell: {
  socket: SocketHolder;
  http: HttpClient;
  startUp: StartUpData;
}) => () => void;
