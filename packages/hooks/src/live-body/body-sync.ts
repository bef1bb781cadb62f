import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { LoadedBody } from '@velmora/core/document/loaded-body';
import type { PresenceChannel } from '@velmora/core/web/collab/collab-socket';
import type { LiveDocument } from '@velmora/editor/collab/live-document';
import type { UpdateOutboxOptions } from '@velmora/editor/collab/update-outbox';
import type { YjsSync } from '@velmora/editor/collab/yjs-sync';
import type { CatchUp } from './catch-up';
import type { BodySource } from './live-body-host';
import { passesLater } from '@velmora/core/http/passes-later';

export interface BodySyncOptions<Loaded extends LoadedBody> extends Omit<
  UpdateOutboxOptions,
  'mayStart' | 'sendsAgain'
> {
  document: LiveDocument;
  channel: PresenceChannel | null;
  event: string;
  catchUp: CatchUp;
  source: Pick<BodySource<Loaded>, 'load' | 'follow' | 'heard'>;
  /** The updates that an earlier opening of this body has not delivered yet. */
  leftOver: readonly string[];
  readBody(): BodyDoc | undefined;
  /** Called when the log is in the document. `typed` is what the editor held just before. */
  onLoaded(loaded: Loaded, typed: BodyDoc | undefined): void;
}

export function startBodySync<Loaded extends LoadedBody>(options: BodySyncOptions<Loaded>): YjsSync {
  const { document, catchUp, source, leftOver, readBody, onLoaded, ...rest } = options;
  let isRead = false;
  let isSynced: boolean | undefined;

  const sync = document.startSync({
    ...rest,
    sendsAgain: passesLater,
    // Nothing may be sent before the log is read. A letter sent into an empty log would make it count as begun, and
    // no window would ever put the stored body into it.
    mayStart: () => isRead,
    async load(draw) {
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
    onHeard(payload) {
      source.heard?.(payload);
      catchUp.heard();
    },
  });
  return sync;
}
