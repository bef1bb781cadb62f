import { isRemote } from '@velmora/core/document/update-origin';
import { logError } from '@velmora/core/http/log-error';
import type { PresenceChannel } from '@velmora/core/web/collab/collab-socket';
import * as Y from 'yjs';
import { applyLog, applyRemoteUpdate } from './body-document';
import { createUpdateOutbox, type UpdateOutbox, type UpdateOutboxOptions } from './update-outbox';

export interface YjsSyncOptions<Loaded> extends UpdateOutboxOptions {
  doc: Y.Doc;
  /** The host opens and closes the channel. The sync only listens to it. */
  channel: Pick<PresenceChannel, 'listen'> | null;
  /** The name of the channel's event with the updates of other windows. */
  event: string;
  /** Reads the saved history, and calls `draw` with its base64 updates in their order. */
  load(draw: (updates: readonly string[]) => void): Promise<Loaded>;
  /** Subscribes to updates that arrive in another way, for example through the local database. */
  follow?(apply: (payload: string) => void): () => void;
  onLoaded?(loaded: Loaded): void;
  onReceived?(payload: string): void;
  /** May delay when an update from elsewhere is applied. */
  whenReady?(apply: () => void): void;
}

export type YjsSync = Omit<UpdateOutbox, 'add'>;

/**
 * Synchronises a body with the history on the site and with other windows. An update may arrive twice, and in any
 * order.
 */
export function startYjsSync<Loaded>(options: YjsSyncOptions<Loaded>): YjsSync {
  const { doc, whenReady = (apply) => apply() } = options;
  const outbox = createUpdateOutbox(options);
  let isStopped = false;
  let unfollow: (() => void) | undefined;

  function onUpdate(update: Uint8Array, origin: unknown): void {
    if (!isRemote(origin)) outbox.add(update);
  }

  function draw(updates: readonly string[]): void {
    if (!isStopped) applyLog(doc, updates);
  }

  function receive(payload: string): void {
    whenReady(() => {
      if (!isStopped && applyRemoteUpdate(doc, payload)) options.onReceived?.(payload);
    });
  }

  async function loadAndFollow(): Promise<void> {
    const loaded = await options.load(draw);
    if (isStopped) return;
    options.onLoaded?.(loaded);
    options.channel?.listen(options.event, ({ payload }: { payload: string }) => receive(payload));
    unfollow = options.follow?.(receive);
  }

  doc.on('update', onUpdate);
  // Text that was typed before the sync started is sent even if nobody continues to type.
  if (doc.store.clients.size > 0) outbox.add(Y.encodeStateAsUpdate(doc));
  loadAndFollow().catch((error: unknown) => logError('Failed to read the saved body', error));

  return {
    flush: outbox.flush,
    unsent: outbox.unsent,
    stop() {
      isStopped = true;
      outbox.stop();
      doc.off('update', onUpdate);
      unfollow?.();
    },
  };
}
