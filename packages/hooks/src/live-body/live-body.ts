import type { BodyDoc, BodyNode } from '@velmora/core/document/body-doc';
import type { LoadedBody } from '@velmora/core/document/loaded-body';
import { sameBody } from '@velmora/core/document/same-body';
import { shouldSeed } from '@velmora/core/document/seed-rules';
import { isRemote, CORRECTION } from '@velmora/core/document/update-origin';
import { siteNow } from '@velmora/core/time/site-time';
import type { LiveDocument } from '@velmora/editor/collab/live-document';
import type { Unsent } from '@velmora/editor/collab/update-outbox';
import type { StoreApi } from 'zustand/vanilla';
import { createBodyDelivery } from './body-delivery';
import { createBodyRead } from './body-read';
import { startBodySync } from './body-sync';
import { type CachedCopy, createCachedCopy } from './cached-copy';
import { type CatchUp, startCatchUp } from './catch-up';
import { createCopyGate } from './copy-gate';
import { type Replacement, replaceWholeBody } from './replace-whole-body';
import { createLateClaim } from './late-claim';
import type { LiveBodyHost } from './live-body-host';
import { createLiveBodySession } from './live-body-session';
import { createLiveBodyStore, type LiveBodyState } from './live-body-state';
import { leaveMayLose } from './outliving-the-page';
import { reconcileBody } from './reconcile-body';

const NOTHING_DRAWN: BodyDoc = { type: 'doc' };

export interface LiveBody extends StoreApi<LiveBodyState> {
  cachedCopy: CachedCopy;
  /** Joins the channel of the body. Called when the page or row has one. */
  join(): void;
  /** Loads the editor's libraries and creates its parts. Rejects if loading fails. */
  build(): Promise<void>;
  /** Must be called when the editor is ready. The sync starts when the channel was joined too. */
  attach(): void;
  isRemoteChange(transaction: unknown): boolean;
  /** Sends the waiting updates and then the Cached Copy. Never rejects. */
  flush(): Promise<void>;
  unsent(): Unsent;
  cachedCopyWaiting(): boolean;
  /** Shows a body that was restored from the history. */
  showRestoredBody(body: BodyDoc | null | undefined): void;
  /** Stops the live body. Unsent changes are then sent by the window (`background-sender`). */
  stop(): void;
}

/**
 * A body that several people can edit at the same time. Its steps have a fixed order, so that no text is lost or
 * appears twice: created → joined, built and attached → read → loaded → stopped.
 */
export function createLiveBody<Loaded extends LoadedBody>(host: LiveBodyHost<Loaded>): LiveBody {
  const { queueName, backgroundSender, leave, connectivity, timers, source, readBody } = host;
  const store = createLiveBodyStore();
  const session = createLiveBodySession();
  /** Each of these is set when its step has been reached. */
  const reached: {
    catchUp?: CatchUp;
    document?: LiveDocument;
    isRead?: true;
    lastShown?: BodyDoc;
    /** The last copy that was read from the site or restored. */
    siteCopy?: BodyDoc | null;
  } = {};
  const flags = {
    editorIsReady: false,
    /** Whether the body was created here, so that the editor has all of it. */
    beganHere: false,
    couldWrite: false,
    failedToRead: false,
    savedACopy: false,
    copyIsOld: false,
    sendFails: false,
    toldOfLoss: false,
  };

  let updatesReceived = 0;
  let endFirstRead = () => {};
  /** Resolves when the updates were read, or when the first attempt has failed. */
  const firstRead = new Promise<void>((resolve) => (endFirstRead = resolve));

  // Once true, it stays true. If text was typed just before the body was locked, the site must decide about it.
  const mayWrite = () => (flags.couldWrite ||= host.mayEdit() && !host.isReadOnly());

  const delivery = createBodyDelivery({
    queueName,
    backgroundSender,
    sendUpdate: host.sendUpdate,
    async saveCopy(json) {
      await host.saveCachedCopy(json);
      await noteSavedCopy();
    },
    readCopyAnew,
    async readCorrection() {
      const { updates } = await source.readSite();
      return reached.document?.correctAfterClose(updates) ?? null;
    },
    unsent: session.unsent,
    isLeaving: () => leave?.isLeaving() === true,
    isOnSite: () => reached.catchUp !== undefined,
    onRefused(error) {
      if (!flags.toldOfLoss) host.onEditsLost?.(error, reached.lastShown);
      flags.toldOfLoss = true;
    },
  });
  const lateClaim = createLateClaim({
    claimSeed: host.claimSeed,
    readSite: source.readSite,
    readBody,
    apply: applyClaimed,
  });
  const copyMayStart = createCopyGate({
    delivery,
    lateClaim,
    catchUp: async () => reached.catchUp?.now(),
    // Before the body is loaded, the editor only has what was typed since. This must not replace the stored body.
    mayWriteBody() {
      const { bodyLoaded, isUndrawable } = store.getState();
      return (bodyLoaded || flags.beganHere) && !isUndrawable && mayWrite();
    },
    save: () => void cachedCopy.flush(),
  });
  const cachedCopy = createCachedCopy({
    save: saveCopy,
    readNow: () => (session.isStopped() ? undefined : readBody()),
    mayStart: async () => host.isHeldBack?.() !== true && (await isOnSite()) && copyMayStart(),
    timers,
  });
  const read = createBodyRead({ connectivity, timers, onFailed: readFailed });

  const stopHolding = leave?.askBeforeLeavingIf((isSignOut) => {
    const unsent = session.unsent();
    const canSend = !isSignOut && !flags.sendFails && reached.isRead && connectivity.isOnline();
    return leaveMayLose(unsent) || (unsent.bytes > 0 && !canSend);
  });
  const stopListeningToLeave = leave?.onLeave((isClosing) => {
    if (isClosing) delivery.pageIsClosing();
    return Promise.all([session.flush(), cachedCopy.flush()]);
  });

  async function saveCopy(json: BodyDoc): Promise<void> {
    const receivedBefore = updatesReceived;
    try {
      await delivery.saveCopy(json);
    } catch (error) {
      reached.catchUp?.mayHaveMissed();
      throw error;
    }
    flags.savedACopy = true;
    // This save may have replaced a newer copy by somebody who has typed meanwhile.
    flags.copyIsOld = updatesReceived !== receivedBefore;
    if (flags.copyIsOld) cachedCopy.queueRead(readBody);
  }

  async function readCopyAnew(bodyAtClose: BodyDoc | null): Promise<BodyDoc | null> {
    // The site may not have created the row yet, so there is nothing to read.
    if (!reached.document) return bodyAtClose;
    const { updates, content, bodyWrittenOutside } = await source.readSite();
    if (updates.length === 0) return bodyAtClose;
    // An agent has rewritten the body, and no window has applied that yet. Saving a copy would remove the mark that
    // tells about it, and the new text would be lost.
    const isNewRewrite =
      bodyWrittenOutside && content && !(reached.siteCopy && sameBody(reached.siteCopy, content));
    return isNewRewrite ? null : reached.document.bodyOf(updates);
  }

  async function isOnSite(): Promise<boolean> {
    try {
      if (!reached.catchUp) await host.bringToSite?.();
      // Nothing may be sent before the updates were read. This is awaited here, because a dialog that is being closed
      // waits for this save.
      if (reached.catchUp && host.bringToSite) await firstRead;
    } catch (error) {
      console.warn('[collab] the site does not have the body yet, so its copy is saved later', error);
    }
    // After `stop`, the first updates of a body are no longer written. Only a copy is saved, from which they are
    // created when the body is opened again.
    return reached.catchUp !== undefined || session.isStopped();
  }

  function readFailed(error: unknown): void {
    endFirstRead();
    host.onReadFailed(error);
    if (session.unsent().bytes === 0 || flags.failedToRead) return;
    flags.failedToRead = true;
    host.onSaveError?.();
    delivery.whenDelivered(() => host.onSaved?.());
  }

  function replaceBody(replacement: Replacement): void {
    const { document } = reached;
    const { aroundReplacement = (replace) => replace() } = host;
    // While the body cannot be shown, the editor's content must not be saved.
    const readShown = () => (store.getState().isUndrawable ? NOTHING_DRAWN : readBody());
    if (document && !session.isStopped())
      replaceWholeBody(
        { document, readBody: readShown, aroundReplacement, flushUpdate: session.flush, cachedCopy },
        replacement,
      );
  }

  function applyClaimed(body: BodyDoc, typed: BodyNode[], readAt: string): void {
    replaceBody({ body, typed, undoable: false, readAt });
  }

  /**
   * The saved copy has removed the site's mark of a rewritten body. If the same text is marked again, it was written once
   * more, and must be applied again.
   */
  async function noteSavedCopy(): Promise<void> {
    const note = reached.document?.savedCopyNote();
    if (!note) return;
    await host.sendUpdate(note, undefined).catch((error: unknown) => {
      console.warn('[collab] the updates do not record that the copy was saved', error);
    });
  }

  function join(): void {
    if (session.isStopped() || reached.catchUp) return;
    const joined = host.joinChannel(session.writerCaret);
    if (!joined) return;
    session.takeChannel(joined);
    reached.catchUp = startCatchUp({
      channel: joined.channel,
      event: host.updatedEvent,
      timers,
      hasGap: () => !host.openedOffline() && reached.document?.hasGap() === true,
      async readAgain() {
        const { updates, bodyWrittenOutside } = await source.readSite();
        if (session.isStopped()) return;
        reached.document?.applyLog(updates);
        // The last copy of this window lacks the updates that it has missed, and may be the current one on the site.
        if (flags.savedACopy && !bodyWrittenOutside) cachedCopy.queueRead(readBody);
      },
    });
    store.setState({ presence: joined.presence, writers: joined.writers });
    startSync(reached.catchUp);
  }

  function startSync(catchUp: CatchUp | undefined): void {
    if (!catchUp || !flags.editorIsReady) return;
    session.startSync((document) => {
      reached.document = document;
      // After a change that was made in this window, `mayWrite` also allows the updates to be sent that were created
      // from the copy. A colleague's change must not cause that.
      document.doc.on('update', (_update, origin) => {
        if (isRemote(origin)) {
          updatesReceived++;
          // The site's copy may contain this change, so that the next own one must be saved even if it undoes it.
          cachedCopy.markSaved();
        } else mayWrite();
        if (origin === CORRECTION) cachedCopy.queueRead(readBody);
      });
      // Once the body can be shown again, this editor no longer has the current one, so a new editor must be created.
      document.onUndrawable((isUndrawable) =>
        isUndrawable ? store.setState({ isUndrawable }) : host.openAgain(),
      );
      return startBodySync({
        document,
        mayWrite,
        timers,
        catchUp,
        channel: session.channel(),
        event: host.updatedEvent,
        leftOver: delivery.leftOver,
        source: {
          ...source,
          load: (...given) =>
            read.load(() => {
              catchUp.loading();
              return source.load(...given);
            }),
        },
        socketId: host.socketId,
        sendUpdate: delivery.sendUpdate,
        onSaveError(error) {
          flags.sendFails = true;
          catchUp.mayHaveMissed();
          if (!session.isStopped()) host.onSaveError?.(error);
        },
        onSaved() {
          flags.sendFails = false;
          if (!session.isStopped()) host.onSaved?.();
        },
        readBody: () => (session.isStopped() ? undefined : readBody()),
        onLoaded: (loaded, typed) => reconcile(document, loaded, typed),
      });
    });
  }

  function reconcile(document: LiveDocument, loaded: Loaded, typed: BodyDoc | undefined): void {
    reached.isRead = true;
    endFirstRead();
    reached.siteCopy = loaded.content;
    const logWasEmpty = loaded.updates.length === 0 && !flags.beganHere;
    const seeded = logWasEmpty ? loaded.content : null;
    const claim = reconcileBody({
      claimSeed: () =>
        host.claimSeed().catch((error: unknown) => {
          lateClaim.plan(atLoad);
          throw error;
        }),
      content: loaded.content,
      logWasEmpty,
      // If the copy from the last time is still unsaved, the site still marks the body as written outside the editor.
      // Applying that body again would remove what was typed since.
      bodyWrittenOutside: loaded.bodyWrittenOutside && !delivery.earlierCopyIsUnsaved(),
      typed,
      document,
      cachedCopy,
      timers,
      readBody,
      isReadOnly: host.isReadOnly,
      openedOffline: host.openedOffline,
      mayEdit: host.mayEdit,
      hostSteps: () => host.onLogRead?.(loaded, delivery.whenDelivered),
      apply: applyClaimed,
    });
    const atLoad = { typed, seeded, loaded: readBody() };
    const mayMissARewrite = loaded.standsIn || (!mayWrite() && (loaded.bodyWrittenOutside || seeded));
    if (mayMissARewrite && !delivery.earlierCopyIsUnsaved()) lateClaim.plan(atLoad);
    if (seeded && !mayWrite()) watchHeldSeed(document);

    session.holdClaim(claim, () => {
      if (cachedCopy.waiting()) cachedCopy.queueRead(readBody);
      store.setState({ bodyLoaded: true });
      host.onBodyLoaded?.();
    });
  }

  /**
   * The updates that this window has created from the copy are not sent yet. If another window creates them from a
   * newer copy meanwhile, the text would appear twice, so the body is opened again.
   */
  function watchHeldSeed(document: LiveDocument): void {
    document.doc.on('update', () => {
      if (!flags.couldWrite && document.wasBegunTwice()) host.openAgain();
    });
  }

  /**
   * For text that was typed into a body which was closed before its updates were read. If there are no updates, those
   * of the stored body are created first. Otherwise the typed text would become the whole body.
   */
  async function seedIfEmpty(): Promise<void> {
    const { updates, content } = await source.readSite();
    if (reached.document && content && shouldSeed({ logWasEmpty: updates.length === 0, content }))
      await host.sendUpdate(reached.document.seedPayloadOf(content), undefined);
  }

  return {
    ...store,
    cachedCopy,
    join,
    isRemoteChange: session.isRemoteChange,
    unsent: session.unsent,
    cachedCopyWaiting: () => cachedCopy.waiting() || delivery.earlierCopyIsUnsaved(),

    showRestoredBody(restored) {
      // The site also marks a restored body. It is applied here, so no window needs to claim it.
      lateClaim.drop();
      reached.siteCopy = restored;
      if (!restored) return;
      replaceBody({ body: restored, typed: [], undoable: true, readAt: siteNow().toISOString() });
    },

    async build() {
      const parts = await session.build({
        person: host.person,
        mayEdit: host.mayEdit,
        presence: () => store.getState().presence,
        loadNodes: host.loadNodes,
      });
      if (parts) store.setState({ parts });
    },

    attach() {
      flags.editorIsReady = true;
      flags.beganHere ||= !reached.catchUp;
      startSync(reached.catchUp);
    },

    async flush() {
      // Nothing may be sent before the updates were read. Those of a new page are read when the site has created it.
      if (reached.catchUp && session.unsent().bytes > 0) await firstRead;
      await session.flush();
      await cachedCopy.flush();
      if (flags.copyIsOld) await cachedCopy.flush();
      // The window sends what was left when the body was closed, now or after an earlier visit.
      await backgroundSender.whenTried(queueName());
    },

    stop() {
      if (session.isStopped()) return;
      stopListeningToLeave?.();
      stopHolding?.();
      const isUnsent = session.unsent().bytes > 0;
      if (isUnsent || !reached.catchUp) reached.lastShown = readBody();
      delivery.close(reached.isRead || flags.beganHere ? undefined : seedIfEmpty);
      // `stop` reads the editor now, but the copy is saved after the last update. One that was read before may lack what
      // others have written since.
      if (cachedCopy.waiting()) cachedCopy.queueRead(readBody);
      void cachedCopy.stop();
      reached.catchUp?.stop();
      session.stop();
      if (isUnsent) delivery.sendCorrectionLater();
      if (isUnsent && !store.getState().bodyLoaded && !flags.beganHere) delivery.saveCopyFromUpdatesLater();
      read.stop();
      endFirstRead();
      source.stop?.();
    },
  };
}
