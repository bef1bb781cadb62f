import { createListeners } from '@velmora/core/async/listeners';
import type { CdpConnection } from '../chrome/cdp-connection';

/** One tab's DevTools session. It attaches when it is first used, and again after Chrome has detached it. */
export interface ChromeTabSession {
  /** Returns the session's id. Callers at the same time share one attach. */
  session(): Promise<string>;
  /** If Chrome refuses, the error has Chrome's message. */
  sendCommand<Result = unknown>(method: string, params?: object): Promise<Result>;
  /** Like `sendCommand`, but a failure returns null. */
  inSession<Result>(method: string, params?: object): Promise<Result | null>;
  /** Calls the listener only for events of this session. */
  onOwn<Params>(method: string, listener: (params: Params) => void): () => void;
  onDetach(listener: () => void): () => void;
  /** Detaches for good and unsubscribes every listener. */
  close(): void;
}

export function createChromeTabSession(connection: CdpConnection, targetId: string): ChromeTabSession {
  const detached = createListeners();
  const unsubscribes = new Set<() => void>();
  let sessionId: string | null = null;
  let attach: Promise<string> | null = null;
  let isClosed = false;

  function listen<Params>(method: string, listener: (params: Params, from: string | undefined) => void) {
    const unsubscribe = connection.on(method, listener);
    unsubscribes.add(unsubscribe);
    return () => {
      unsubscribes.delete(unsubscribe);
      unsubscribe();
    };
  }

  async function attachWithPageEvents(): Promise<string> {
    const id = await attachTo(connection, targetId);
    sessionId = id;
    await connection.send('Page.enable', {}, id);
    return id;
  }

  function session(): Promise<string> {
    if (isClosed) return Promise.reject(new Error('The tab is gone.'));
    attach ??= attachWithPageEvents().catch((error: unknown) => {
      attach = null;
      throw error;
    });
    return attach;
  }

  const sendCommand = async <Result>(method: string, params?: object) =>
    connection.send<Result>(method, params, await session());

  listen<{ sessionId: string }>('Target.detachedFromTarget', (event) => {
    if (event.sessionId !== sessionId) return;
    sessionId = null;
    attach = null;
    detached.tell();
  });

  return {
    session,
    sendCommand,
    inSession: <Result>(method: string, params?: object) =>
      sendCommand<Result>(method, params).catch(() => null),
    onOwn: <Params>(method: string, listener: (params: Params) => void) =>
      listen<Params>(method, (params, from) => {
        if (from === sessionId) listener(params);
      }),
    onDetach: detached.on,
    close() {
      isClosed = true;
      for (const unsubscribe of unsubscribes) unsubscribe();
      if (sessionId !== null) connection.send('Target.detachFromTarget', { sessionId }).catch(() => {});
    },
  };
}

export async function attachTo(connection: CdpConnection, targetId: string): Promise<string> {
  const attached = await connection.send<{ sessionId: string }>('Target.attachToTarget', {
    targetId,
    flatten: true,
  });
  return attached.sessionId;
}
