import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { LoadedBody } from '@velmora/core/document/loaded-body';
import type { PresenceChannel } from '@velmora/core/web/collab/collab-socket';
import type { LiveDocument } from '@velmora/editor/collab/live-document';
import type { UpdateOutboxOptions } from '@velmora/editor/collab/update-outbox';
import type { YjsSync } from '@velmora/editor/collab/yjs-sync';
import type { CatchUp } from './catch-up';
import type { BodySource } from './live-body-host';
import { isRetryable } from '@velmora/core/http/is-retryable';

export interface BodySyncOptions<Loaded extends LoadedBody> extends Omit<
  UpdateOutboxOptions,
  'mayStart' | 'sendsAgain'
> {
  document: LiveDocument;
  channel: PresenceChannel | null;
  event: string;
  catchUp: CatchUp;
  source: Pick<BodySource<Loaded>, 'load' | 'follow' | 'received' | 'isAwaited'>;
  /** The updates that were not sent when this body was closed the last time. */
  leftOver: readonly string[];
  readBody(): BodyDoc | undefined;
  /** Called when the updates of the site are in the document. `typed` is the content of the editor just before. */
  onLoaded(loaded: Loaded, typed: BodyDoc | undefined): void;
}

export function startBodySync<Loaded extends LoadedBody>(options: BodySyncOptions<Loaded>): YjsSync {
  const { document, catchUp, source, leftOver, readBody, onLoaded, ...rest } = options;
  let isRead = false;
  let isSynced: boolean | undefined;

  const sync = document.startSync({
    ...rest,
    sendsAgain: isRetryable,
    // Nothing may be sent before the updates were read. If a body has only a stored copy and no updates, a first typed
    // letter would look like the whole body, and the copy would never be used.
    mayStart: () => isRead,
    async load(draw) {
      if (source.isAwaited?.()) document.applyOwn(leftOver);
      let before: { typed: BodyDoc | undefined } | null = null;
      const loaded = await source.load((updates) => {
        before ??= { typed: readBody() };
        draw(updates);
      }, document.hasGap);
      return { loaded, typed: (before ?? { typed: readBody() }).typed };
    },
    onLoaded({ loaded, typed }) {
      const wasTypedIn = sync.unsent().bytes > 0;
      document.applyOwn(leftOver);
      isRead = true;
      isSynced = loaded.isSynced;
      onLoaded(loaded, typed);
      if (wasTypedIn) void sync.flush();
    },
    follow(apply) {
      catchUp.loaded(apply, isSynced);
      return source.follow?.(apply) ?? (() => {});
    },
    onReceived(payload) {
      source.received?.(payload);
      catchUp.received();
    },
  });
  return sync;
}
