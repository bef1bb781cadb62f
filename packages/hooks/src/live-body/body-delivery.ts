import type { BodyDoc } from '@velmora/core/document/body-doc';
import { createListeners } from '@velmora/core/async/listeners';
import type { Unsent } from '@velmora/editor/collab/update-outbox';
import type { OwedSends } from './owed-sends';

export interface BodyDeliveryParts {
  /** Names this body among the window's owed sends. */
  lane(): string;
  owed: OwedSends;
  sendUpdate(payload: string, socketId: string | undefined): Promise<unknown>;
  saveCopy(json: BodyDoc): Promise<unknown>;
  /**
   * For a copy that had to wait after the body closed, when other windows may have written on. Returns the body as the
   * site's log has it, or null when its copy must stay as it is.
   */
  readCopyAnew(asItClosed: BodyDoc): Promise<BodyDoc | null>;
  /** Reads the log. Returns the update that puts right what this body's last ones have crossed, if there is any. */
  putRight(): Promise<string | null>;
  unsent(): Unsent;
  isLeaving(): boolean;
  /** The site refused an update of the closed body for good. */
  onRefused?(error: unknown): void;
}

export interface BodyDelivery {
  /** For the sync. */
  sendUpdate(payload: string, socketId: string | undefined): Promise<unknown>;
  /** For the Cached Copy. */
  saveCopy(json: BodyDoc): Promise<unknown>;
  /**
   * Waits for the updates in the air, and returns whether the copy may be saved. A copy must not get ahead of the
   * log: another window would seed the same words from it, and they would stand twice.
   */
  copyMayFollow(): Promise<boolean>;
  /** True when the body has closed or the page is torn down, so that nothing may be put before a send. */
  cannotWait(): boolean;
  /** Runs `work` once the site has every update so far. It never runs if the body closes before that. */
  whenDelivered(work: () => void): void;
  /** What an earlier opening of this body still owed when this one began. */
  leftOver: readonly string[];
  /** Whether the copy of an earlier opening has yet to reach the site. */
  earlierCopyIsOwed(): boolean;
  /** The window's page is being torn down, so no response can be waited for. */
  pageGoes(): void;
  /**
   * Call it when the body closes. From then on the window's owed sends deliver everything. `first` runs before the
   * next update, and again until it succeeds.
   */
  close(first?: () => Promise<unknown>): void;
  /** Call it when the closed body has handed over its last update. */
  owePutRight(): void;
}

/** The way of one open body's updates and copies to the site. Nothing that is handed to it is lost when the body closes. */
export function createBodyDelivery(parts: BodyDeliveryParts): BodyDelivery {
  const { lane, owed } = parts;
  const inTheAir = new Set<{ payload: string; sent: Promise<unknown>; outlivesThePage: boolean }>();
  const changes = createListeners();
  let isClosed = false;
  let wasGoing = false;
  /** Whether a send has failed, so that the body of this window may be an old one. */
  let hasFailed = false;
  let beforeOwing: (() => Promise<unknown>) | undefined;

  const cannotWait = () => isClosed || (wasGoing && parts.isLeaving());
  const isDelivered = () => !isClosed && parts.unsent().bytes === 0;

  function when(holds: () => boolean, work: () => void): void {
    if (holds()) return work();
    const unsubscribe = changes.on(() => {
      if (!holds()) return;
      unsubscribe();
      work();
    });
  }

  function oweUpdate(payload: string, firstTry?: Promise<unknown>): void {
    owed.owe({
      lane: lane(),
      text: payload,
      onRefused: parts.onRefused,
      async send() {
        const underWay = firstTry;
        firstTry = undefined;
        if (underWay) return noteFailure(underWay);
        await beforeOwing?.();
        beforeOwing = undefined;
        // Without a socket id the site tells this window too, which may have the body open again.
        return noteFailure(parts.sendUpdate(payload, undefined));
      },
    });
  }

  function oweCopy(asItClosed: BodyDoc): void {
    owed.owe({
      lane: lane(),
      replaceable: true,
      async send() {
        const json = hasFailed ? await parts.readCopyAnew(asItClosed) : asItClosed;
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
    leftOver: owed.textsOf(lane()),
    earlierCopyIsOwed: () => owed.holdsReplaceable(lane()),

    sendUpdate(payload, socketId) {
      if (isClosed) return Promise.resolve(oweUpdate(payload));
      const sent = parts.sendUpdate(payload, socketId);
      const entry = { payload, sent, outlivesThePage: parts.isLeaving() };
      inTheAir.add(entry);
      // Two steps behind `sent`, so that the sync has counted the outcome when the listeners look.
      void sent
        .catch(() => {})
        .then(() => {
          inTheAir.delete(entry);
          changes.tell();
        });
      return sent;
    },

    async saveCopy(json) {
      if (isClosed) return oweCopy(json);
      await owed.supersede(lane());
      return parts.saveCopy(json);
    },

    copyMayFollow: () =>
      new Promise((resolve) =>
        when(
          () => cannotWait() || inTheAir.size === 0,
          () => resolve(cannotWait() || isDelivered()),
        ),
      ),

    whenDelivered: (work) => when(isDelivered, work),

    pageGoes() {
      wasGoing = true;
      // A plain request dies with the page. An update that arrives twice changes nothing.
      for (const { payload, outlivesThePage } of inTheAir)
        if (!outlivesThePage) parts.sendUpdate(payload, undefined).catch(() => {});
      changes.tell();
    },

    close(first) {
      if (isClosed) return;
      isClosed = true;
      hasFailed = parts.unsent().sendingAgain;
      beforeOwing = first;
      for (const { payload, sent } of inTheAir) oweUpdate(payload, sent);
      changes.tell();
    },

    owePutRight() {
      let payload: string | null = null;
      owed.owe({
        lane: lane(),
        async send() {
          if (!hasFailed) return;
          payload ??= await parts.putRight();
          if (payload) await parts.sendUpdate(payload, undefined);
        },
      });
    },
  };
}
