import { isRemote } from '@velmora/core/document/update-origin';
import type { PresenceChannel } from '@velmora/core/web/collab/collab-socket';
import * as Y from 'yjs';
import { applyLog, applyRemoteUpdate } from './body-document';
import { createUpdateOutbox, type UpdateOutbox, type UpdateOutboxOptions } from './update-outbox';

export interface YjsSyncOptions<Loaded> extends UpdateOutboxOptions {
  doc: Y.Doc;
  /** The host joins and leaves it. The sync only listens. */
  channel: Pick<PresenceChannel, 'listen'> | null;
  /** The channel's event that carries the other windows' updates. */
  event: string;
  /** Reads the saved log, and hands its base64 updates to `draw` in their order. */
  load(draw: (updates: readonly string[]) => void): Promise<Loaded>;
  /** Subscribes to updates that arrive by another road, such as the local database. */
  follow?(apply: (payload: string) => void): () => void;
  onLoaded?(loaded: Loaded): void;
  onHeard?(payload: string): void;
  /** May put off the moment at which an update from elsewhere goes in. */
  whenReady?(apply: () => void): void;
}

export type YjsSync = Omit<UpdateOutbox, 'add'>;

/** Keeps a body in step with the site's log and the other windows. An update may arrive twice, and in any order. */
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

  function hear(payload: string): void {
    whenReady(() => {
      if (!isStopped && applyRemoteUpdate(doc, payload)) options.onHeard?.(payload);
    });
  }

  async function loadAndFollow(): Promise<void> {
    const loaded = await options.load(draw);
    if (isStopped) return;
    options.onLoaded?.(loaded);
    options.channel?.listen(options.event, ({ payload }: { payload: string }) => hear(payload));
    unfollow = options.follow?.(hear);
  }

  doc.on('update', onUpdate);
  // Words typed before the sync started go out even if nobody types again.
  if (doc.store.clients.size > 0) outbox.add(Y.encodeStateAsUpdate(doc));
  loadAndFollow().catch((error: unknown) => console.error('Failed to read the saved body', error));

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
