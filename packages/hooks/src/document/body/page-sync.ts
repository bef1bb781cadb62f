import type { PageBodySource } from '@velmora/core/document/page-body-source';
import type { LoadedPageBody } from '@velmora/core/document/page-requests';
import type { PresenceChannel } from '@velmora/core/web/collab/collab-socket';
import type { LiveDocument } from '@velmora/editor/collab/live-document';
import type { UpdateOutboxOptions } from '@velmora/editor/collab/update-outbox';
import type { YjsSync } from '@velmora/editor/collab/yjs-sync';
import type { CatchUp } from '../../live-body/catch-up';
import { passesLater } from '../../live-body/passes-later';
import { PAGE_UPDATED } from './page-channel';

export interface PageSyncOptions extends Omit<UpdateOutboxOptions, 'mayStart' | 'sendsAgain'> {
  document: LiveDocument;
  channel: PresenceChannel | null;
  catchUp: CatchUp;
  read(): Promise<LoadedPageBody>;
  follow: PageBodySource['follow'];
  /** The updates that an earlier opening of this page has not delivered yet. */
  leftOver: readonly string[];
  /** Called just before the log goes in. What it returns is called just after. */
  onRead(loaded: LoadedPageBody): () => void;
}

export function startPageSync(options: PageSyncOptions): YjsSync {
  const { document, catchUp, read, follow, leftOver, onRead, ...rest } = options;
  let isRead = false;

  const sync = document.startSync({
    ...rest,
    event: PAGE_UPDATED,
    sendsAgain: passesLater,
    // A letter that reached an empty log before its seed would keep every window from ever seeding it.
    mayStart: () => isRead,
    async load(draw) {
      const loaded = await read();
      const afterReplay = onRead(loaded);
      draw(loaded.updates);
      return afterReplay;
    },
    onLoaded(afterReplay) {
      const wasTypedIn = sync.unsent().bytes > 0;
      document.applyOwn(leftOver);
      isRead = true;
      afterReplay();
      if (wasTypedIn) void sync.flush();
    },
    follow(apply) {
      catchUp.loaded(apply);
      return follow(apply);
    },
    onHeard: catchUp.heard,
  });
  return sync;
}
