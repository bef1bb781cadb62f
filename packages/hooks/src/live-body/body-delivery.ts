import type { BodyDoc } from '@velmora/core/document/body-doc';
import { createListeners } from '@velmora/core/async/listeners';
import { systemTimers } from '@velmora/core/time/timers';
import type { Unsent } from '@velmora/editor/collab/update-outbox';
import type { BackgroundSender } from './background-sender';

export interface BodyDeliveryParts {
  /** The key of this body among the unsent changes of the window (`background-sender`). */
  queueName(): string;
  backgroundSender: BackgroundSender;
  sendUpdate(payload: string, socketId: string | undefined): Promise<unknown>;
  saveCopy(json: BodyDoc): Promise<unknown>;
  /**
   * Called for a copy that could not be saved before the body was closed, because other windows may have changed the
   * body since. Returns the body from the updates on the site, or null if no copy may be saved.
   */
  readCopyAnew(bodyAtClose: BodyDoc | null): Promise<BodyDoc | null>;
  /**
   * Reads the updates on the site. Returns an update that corrects conflicts with the last ones of this window, or
   * null.
   */
  readCorrection(): Promise<string | null>;
  unsent(): Unsent;
  isLeaving(): boolean;
  /** Whether the site has the updates of the body. Before that, its text is only in the copy. */
  isOnSite(): boolean;
  /** Called if the site refuses text for good after the body was closed. */
  onRefused?(error: unknown): void;
}

export interface BodyDelivery {
  /** Sends an update for `startYjsSync`. */
  sendUpdate(payload: string, socketId: string | undefined): Promise<unknown>;
  /** Saves the Cached Copy. */
  saveCopy(json: BodyDoc): Promise<unknown>;
  /**
   * Waits for the running updates, and returns whether the copy may be saved. It must not contain more than the updates
   * on the site. Otherwise another window could create the same text from it, and the text would appear twice.
   */
  copyMayFollow(): Promise<boolean>;
  /** Whether the body was closed or the page is being closed, so that nothing can be awaited before a request. */
  cannotWait(): boolean;
  /** Calls `work` when the site has all updates so far. It is never called if the body is closed before. */
  whenDelivered(work: () => void): void;
  /** The updates that were not sent when this body was closed the last time. */
  leftOver: readonly string[];
  /** Whether the copy from the last time is still unsaved. */
  earlierCopyIsUnsaved(): boolean;
  /** Called when the page is being closed, so that no response can be awaited. */
  pageIsClosing(): void;
  /**
   * Must be called when the body is closed. From then on, everything is sent by the window (`background-sender`). `first` runs
   * before the next update, and is repeated until it succeeds.
   */
  close(first?: () => Promise<unknown>): void;
  /** Must be called after the closed body has passed its last update to `sendUpdate`. */
  sendCorrectionLater(): void;
  /** Saves the copy of a body that was closed before it was read. It is made from the updates on the site. */
  saveCopyFromUpdatesLater(): void;
}

/** If the last updates take longer than this after the close, somebody may have changed the body meanwhile. */
const SLOW_MS = 2000;

/** Sends the updates and copies of an open body. What was not sent when the body is closed is sent afterwards. */
export function createBodyDelivery(parts: BodyDeliveryParts): BodyDelivery {
  const { queueName, backgroundSender } = parts;
  const inFlight = new Set<{ payload: string; sent: Promise<unknown>; outlivesThePage: boolean }>();
  const changes = createListeners();
  let isClosed = false;
  let pageWasClosing = false;
  let hasFailed = false;
  let closedAt = 0;
  let beforeNextUpdate: (() => Promise<unknown>) | undefined;

  const cannotWait = () => isClosed || (pageWasClosing && parts.isLeaving());
  /** Whether the closed body in this window may lack changes by others. Only called when its last update was sent. */
  const mayBeOutdated = () => hasFailed || systemTimers.now() - closedAt > SLOW_MS;
  const isDelivered = () => !isClosed && parts.unsent().bytes === 0;

  function when(holds: () => boolean, work: () => void): void {
    if (holds()) return work();
    const unsubscribe = changes.on(() => {
      if (!holds()) return;
      unsubscribe();
      work();
    });
  }

  function sendUpdateLater(payload: string, firstTry?: Promise<unknown>): void {
    backgroundSender.sendLater({
      queueName: queueName(),
      text: payload,
      onRefused: parts.onRefused,
      async send() {
        const underWay = firstTry;
        firstTry = undefined;
        if (underWay) return noteFailure(underWay);
        await beforeNextUpdate?.();
        beforeNextUpdate = undefined;
        // Without a socket id, the site also sends the update to this window, which may have opened the body again.
        return noteFailure(parts.sendUpdate(payload, undefined));
      },
    });
  }

  function saveCopyLater(bodyAtClose: BodyDoc): void {
    backgroundSender.sendLater({
      queueName: queueName(),
      replaceable: true,
      onRefused: (error) => parts.isOnSite() || parts.onRefused?.(error),
      async send() {
        const json = mayBeOutdated() ? await parts.readCopyAnew(bodyAtClose) : bodyAtClose;
        if (json) await noteFailure(parts.saveCopy(json));
      },
    });
  }

  function noteFailure<Result>(sent: Promise<Result>): Promise<Result> {
    return sent.catch((error: unknown) => {
      hasFailed = true;
      throw error;
    });
  }

  return {
    cannotWait,
    leftOver: backgroundSender.textsOf(queueName()),
    earlierCopyIsUnsaved: () => backgroundSender.holdsReplaceable(queueName()),

    sendUpdate(payload, socketId) {
      if (isClosed) return Promise.resolve(sendUpdateLater(payload));
      const sent = parts.sendUpdate(payload, socketId);
      const entry = { payload, sent, outlivesThePage: parts.isLeaving() };
      inFlight.add(entry);
      // Waits for two more microtasks, so that the sync has processed the result before the listeners run.
      void sent
        .catch(() => {})
        .then(() => {
          inFlight.delete(entry);
          changes.tell();
        });
      return sent;
    },

    async saveCopy(json) {
      if (isClosed) return saveCopyLater(json);
      await backgroundSender.supersede(queueName());
      return parts.saveCopy(json);
    },

    copyMayFollow: () =>
      new Promise((resolve) =>
        when(
          () => cannotWait() || inFlight.size === 0,
          () => resolve(cannotWait() || isDelivered()),
        ),
      ),

    whenDelivered: (work) => when(isDelivered, work),

    pageIsClosing() {
      pageWasClosing = true;
      // A normal request is cancelled when the page is closed, so it is sent again. Receiving an update twice changes
      // nothing.
      for (const { payload, outlivesThePage } of inFlight)
        if (!outlivesThePage) parts.sendUpdate(payload, undefined).catch(() => {});
      changes.tell();
    },

    close(first) {
      if (isClosed) return;
      isClosed = true;
      closedAt = systemTimers.now();
      hasFailed = parts.unsent().sendingAgain;
      beforeNextUpdate = first;
      for (const { payload, sent } of inFlight) sendUpdateLater(payload, sent);
      changes.tell();
    },

    sendCorrectionLater() {
      let payload: string | null = null;
      backgroundSender.sendLater({
        queueName: queueName(),
        async send() {
          if (!mayBeOutdated()) return;
          payload ??= await parts.readCorrection();
          if (payload) await parts.sendUpdate(payload, undefined);
        },
      });
    },

    saveCopyFromUpdatesLater() {
      backgroundSender.sendLater({
        queueName: queueName(),
        replaceable: true,
        async send() {
          const json = await parts.readCopyAnew(null);
          if (json) await parts.saveCopy(json);
        },
      });
    },
  };
}
