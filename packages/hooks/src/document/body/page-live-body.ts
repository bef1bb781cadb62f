import type { BodyDoc } from '@velmora/core/document/body-doc';
import { NO_CHILD_BLOCK_STEPS } from '@velmora/core/document/child-blocks/child-block-steps';
import type { LoadedPageBody } from '@velmora/core/document/page-requests';
import { shouldSeed } from '@velmora/core/document/seed-rules';
import { isRemote } from '@velmora/core/document/update-origin';
import type { Timers } from '@velmora/core/time/timers';
import type { LiveDocument } from '@velmora/editor/collab/live-document';
import type { Unsent } from '@velmora/editor/collab/update-outbox';
import type { StoreApi } from 'zustand/vanilla';
import { createBodyDelivery } from '../../live-body/body-delivery';
import { type CachedCopy, createCachedCopy } from '../../live-body/cached-copy';
import { type CatchUp, startCatchUp } from '../../live-body/catch-up';
import { createLiveBodySession } from '../../live-body/live-body-session';
import { createLiveBodyStore, type LiveBodyState } from '../../live-body/live-body-state';
import { leaveMayLose } from '../../live-body/outliving-the-page';
import type { OwedSends } from '../../live-body/owed-sends';
import type { PageLeave } from '../../live-body/page-leave';
import { landPageBody } from './land-page-body';
import { createLateClaim } from './late-claim';
import { createPageBodyRead } from './page-body-read';
import { joinPageChannel, PAGE_UPDATED } from './page-channel';
import type { PageLiveBodyOptions } from './page-live-body-options';
import { startPageSync } from './page-sync';
import { reconcilePageBody } from './reconcile-page-body';

export interface PageLiveBodyParts extends PageLiveBodyOptions {
  owed: OwedSends;
  leave?: PageLeave | null;
  /** Stops this live body and makes a new one, which reads the page anew. */
  openAgain(): void;
  timers?: Pick<Timers, 'after'>;
}

export interface PageLiveBody extends StoreApi<LiveBodyState> {
  cachedCopy: CachedCopy;
  /** Joins the page's channel and builds the editor's parts. Rejects when the libraries do not load. */
  build(): Promise<void>;
  /** Starts the sync. Call it when the editor over the parts is ready. */
  attach(): void;
  isRemoteChange(transaction: unknown): boolean;
  /** Sends the waiting updates, then the Cached Copy. Never rejects. */
  flush(): Promise<void>;
  unsent(): Unsent;
  cachedCopyWaiting(): boolean;
  /** Puts in a body restored from the history. */
  landBody(body: BodyDoc | null | undefined): void;
  /** What is still unsent passes to the window's owed sends. */
  stop(): void;
}

/** The body of one open page: made → built → attached → read → loaded → stopped. */
export function createPageLiveBody(options: PageLiveBodyParts): PageLiveBody {
  const { pageId, socket, person, mayEdit, api, body, load, leave, timers } = options;
  const { connectivity, openedOffline = () => false } = options;
  const store = createLiveBodyStore();
  const session = createLiveBodySession();
  const reached: { catchUp?: CatchUp; document?: LiveDocument; isRead?: true; lastShown?: BodyDoc } = {};
  const flags = {
    couldWrite: false,
    copyIsHeld: false,
    failedToRead: false,
    sendFails: false,
    toldOfLoss: false,
  };
  const lane = `page-body:${pageId}`;

  const writesNothing = () => load.isLocked() || openedOffline();
  const children = () => load.children ?? NO_CHILD_BLOCK_STEPS;
  const readSite = () => body.readSite?.() ?? body.load();
  // Once true it stays so: words typed just before a lock are for the site to refuse, not for us to drop unseen.
  const mayWrite = () => (flags.couldWrite ||= mayEdit() && !writesNothing());

  const delivery = createBodyDelivery({
    lane,
    owed: options.owed,
    sendUpdate: api.sendUpdate,
    saveCopy: options.saveCachedCopy,
    unsent: session.unsent,
    isLeaving: () => leave?.isLeaving() === true,
    onRefused(error) {
      if (!flags.toldOfLoss) options.onEditsLost?.(error, reached.lastShown);
      flags.toldOfLoss = true;
    },
  });
  const lateClaim = createLateClaim({
    claimPageSeed: api.claimPageSeed,
    readSite,
    readBody: () => load.body.readBody(),
    land: (claimed) => land(claimed, false),
  });
  const cachedCopy = createCachedCopy({ save: delivery.saveCopy, mayStart: copyMayStart, timers });
  const read = createPageBodyRead({ pageId, body, connectivity, timers, onFailed: readFailed });

  const stopHolding = leave?.holdBack((isSignOut) => {
    const unsent = session.unsent();
    const canSend = !isSignOut && !flags.sendFails && reached.isRead && connectivity.isOnline();
    return leaveMayLose(unsent) || (unsent.bytes > 0 && !canSend);
  });
  const stopHearingLeave = leave?.onLeave((going) => {
    if (going) delivery.pageGoes();
    void session.flush();
    void cachedCopy.flush();
  });

  async function copyMayStart(): Promise<boolean> {
    // Before the load the editor holds only what was typed since, which must not replace the stored body.
    if (!store.getState().bodyLoaded || !mayWrite()) return false;
    if (lateClaim.isOwed() && (await delivery.copyMayFollow()) && !delivery.cannotWait())
      await lateClaim.make();
    if (await delivery.copyMayFollow()) return true;
    if (!flags.copyIsHeld) {
      flags.copyIsHeld = true;
      delivery.whenDelivered(() => {
        flags.copyIsHeld = false;
        // The held copy lacks what other windows wrote during the wait, and would replace theirs.
        if (cachedCopy.waiting()) cachedCopy.queueSave(load.body.readBody());
        void cachedCopy.flush();
      });
    }
    return false;
  }

  function readFailed(): void {
    if (session.unsent().bytes === 0 || flags.failedToRead) return;
    flags.failedToRead = true;
    options.onSaveError?.();
    delivery.whenDelivered(() => options.onSaved?.());
  }

  function land(landing: BodyDoc | null | undefined, undoable: boolean): void {
    if (session.isStopped()) return;
    const host = { pageId, body: load.body, children: children(), flushUpdate: session.flush, cachedCopy };
    landPageBody(host, landing, { undoable });
  }

  function reconcile(document: LiveDocument, loaded: LoadedPageBody, typed: BodyDoc | undefined): void {
    reached.isRead = true;
    const seeded = loaded.updates.length === 0 ? loaded.content : null;
    const claim = reconcilePageBody({
      ...api,
      claimPageSeed: () =>
        api.claimPageSeed().catch((error: unknown) => {
          lateClaim.owe(atLoad);
          throw error;
        }),
      pageId,
      // The owed copy will take the mark off. Landing the marked body now would wipe out what was typed into it.
      loaded: delivery.earlierCopyIsOwed() ? { ...loaded, bodyWrittenOutside: false } : loaded,
      typed,
      document,
      writesNothing,
      openedOffline,
      mayEdit,
      cachedCopy,
      timers,
      body: load.body,
      children: children(),
      land: (claimed) => land(claimed, false),
      afterSending: delivery.whenDelivered,
    });
    const atLoad = { typed, seeded, loaded: load.body.readBody() };
    const mayMissARewrite = loaded.standsIn || (!mayWrite() && (loaded.bodyWrittenOutside || seeded));
    if (mayMissARewrite && !delivery.earlierCopyIsOwed()) lateClaim.owe(atLoad);
    if (seeded && !mayWrite()) watchHeldSeed(document);

    session.holdClaim(claim, () => {
      if (cachedCopy.waiting()) cachedCopy.queueSave(load.body.readBody());
      store.setState({ bodyLoaded: true });
      options.onBodyLoaded?.();
    });
  }

  /** A seed that was held back is stale once another window seeds a newer copy. The two would stand side by side. */
  function watchHeldSeed(document: LiveDocument): void {
    document.doc.on('update', () => {
      if (!flags.couldWrite && document.wasBegunTwice()) options.openAgain();
    });
  }

  /** For words typed into a page that closed before it was read. Alone in its log, they would become its whole body. */
  async function seedIfEmpty(): Promise<void> {
    const { updates, content } = await readSite();
    if (reached.document && content && shouldSeed({ logWasEmpty: updates.length === 0, content }))
      await api.sendUpdate(reached.document.seedPayloadOf(content), undefined);
  }

  return {
    ...store,
    cachedCopy,
    isRemoteChange: session.isRemoteChange,
    unsent: session.unsent,
    cachedCopyWaiting: () => cachedCopy.waiting() || delivery.earlierCopyIsOwed(),

    landBody(restored) {
      // A restore marks the body too, and this is its landing.
      lateClaim.drop();
      land(restored, true);
    },

    async build() {
      if (!session.mayBuild()) return;
      const joined = joinPageChannel({
        socket,
        pageId,
        personId: person.id,
        writerCaret: session.writerCaret,
      });
      session.takeChannel(joined);
      reached.catchUp = startCatchUp({
        channel: joined.channel,
        event: PAGE_UPDATED,
        timers,
        hasGap: () => !openedOffline() && reached.document?.hasGap() === true,
        async readAgain() {
          const { updates } = await readSite();
          if (!session.isStopped()) reached.document?.applyLog(updates);
        },
      });
      store.setState({ presence: joined.presence, writers: joined.writers });

      const parts = await session.build({
        person,
        mayEdit,
        presence: () => store.getState().presence,
        async loadNodes() {
          // oxlint-disable-next-line no-restricted-imports -- loaded on first use
          const { pageLinkNode } = await import('@velmora/editor/page-links/page-link-node');
          return [pageLinkNode({ links: options.pageLinks })];
        },
      });
      if (parts) store.setState({ parts });
    },

    attach() {
      session.startSync((document) => {
        reached.document = document;
        // A colleague's update is no reason to let a held seed go.
        document.doc.on('update', (_update, origin) => isRemote(origin) || mayWrite());
        return startPageSync({
          document,
          mayWrite,
          timers,
          channel: session.channel(),
          catchUp: reached.catchUp!,
          leftOver: delivery.leftOver,
          read: read.load,
          follow: (apply) => body.follow(apply),
          socketId: () => socket?.socketId(),
          sendUpdate: delivery.sendUpdate,
          onSaveError(error) {
            flags.sendFails = true;
            if (!session.isStopped()) options.onSaveError?.(error);
          },
          onSaved() {
            flags.sendFails = false;
            if (!session.isStopped()) options.onSaved?.();
          },
          onRead(loaded) {
            const typed = session.isStopped() ? undefined : load.body.readBody();
            return () => reconcile(document, loaded, typed);
          },
        });
      });
    },

    async flush() {
      await session.flush();
      await cachedCopy.flush();
      // A page that closed meanwhile has handed the rest to the window.
      if (session.isStopped()) await options.owed.whenTried(lane);
    },

    stop() {
      if (session.isStopped()) return;
      stopHearingLeave?.();
      stopHolding?.();
      if (session.unsent().bytes > 0) reached.lastShown = load.body.readBody();
      delivery.close(reached.isRead ? undefined : seedIfEmpty);
      // The copy reads the editor now, and is owed after the session's last update.
      void cachedCopy.stop();
      reached.catchUp?.stop();
      session.stop();
      read.stop();
    },
  };
}
