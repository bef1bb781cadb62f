import {
  pageOpenState,
  type DrawnPage,
  type PageOpenFacts,
  type PageOpenState,
} from '@velmora/core/document/page-open-state';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { earlyIds } from '@velmora/core/http/early-ids';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import { SHORT_GAP_MS } from '@velmora/core/web/platform/rows-connectivity';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createGateSocket } from './gate-socket';
import type { OpenPageStore } from './open-page-store';

export interface HeldBodies {
  /** Whether the device has stored the body of this page. */
  holdsBody(pageId: string): Promise<boolean>;
}

export interface PageOpenGateState {
  state: PageOpenState;
  /** Use it as the React key of the editor. It changes with the page and its state. */
  editorKey: string | null;
  /** The number of the current mount, by which a late load of an earlier one is recognised. */
  drawing: number | null;
  /** The socket with which the page joins its channel. */
  socket: CollabSocket | null;
  /** Whether the connection has been lost for so long that the open page takes no edits until it is back. */
  isCutOff: boolean;
  /** Before this was called, only pages that were created here are opened. */
  setBodies(bodies: HeldBodies): void;
  start(): void;
  bodyLoaded(drawing: number): void;
  stop(): void;
}

export type PageOpenGate = StoreApi<PageOpenGateState>;

export interface PageOpenGateParts {
  openPage: Pick<OpenPageStore, 'getState' | 'subscribe'>;
  connectivity: Connectivity;
  socketReady(): Promise<CollabSocket | null> | CollabSocket | null;
  timers?: Pick<Timers, 'after'>;
}

/**
 * Decides when the open page may be shown: online when the socket is connected or has failed, and offline if the device
 * has the body.
 */
export function createPageOpenGate(parts: PageOpenGateParts): PageOpenGate {
  const { openPage, connectivity, socketReady, timers = systemTimers } = parts;
  let life: 'made' | 'started' | 'stopped' = 'made';
  let bodies: HeldBodies | null = null;
  let drawn: DrawnPage | null = null;
  let drawings = 0;
  let held: PageOpenFacts['held'] = null;
  let asked = { pageId: null as string | null, online: connectivity.isOnline() };

  let endGap = () => {};

  const isStopped = () => life === 'stopped';
  /**
   * The selected page, or null while the local database is being opened. A page that was created here does not need the
   * database. Its first id is used, so that it stays on the screen when the site gives it another one.
   */
  const seenPageId = () => {
    const { selectedId } = openPage.getState();
    const isReady = selectedId !== null && (bodies !== null || earlyIds.wasCreatedHere(selectedId));
    return isReady ? earlyIds.firstId(selectedId) : null;
  };
  const lookups = createLatestGate();
  const gateSocket = createGateSocket({ socketReady, isStopped, onAnswered: update });
  const subscriptions = [
    openPage.subscribe((now, before) => {
      if (now.selectedId !== before.selectedId) follow();
    }),
    connectivity.subscribe(() => {
      followGap();
      follow();
    }),
    () => endGap(),
  ];

  const store = createStore<PageOpenGateState>()(() => ({
    state: 'waiting',
    editorKey: null,
    drawing: null,
    socket: null,
    isCutOff: !connectivity.isOnline(),

    setBodies(next) {
      if (isStopped()) return;
      bodies = next;
      follow();
    },

    start() {
      if (life !== 'made') return;
      life = 'started';
      gateSocket.ask();
    },

    bodyLoaded(drawing) {
      if (isStopped() || !drawn || drawing !== drawings) return;
      drawn = { ...drawn, bodyLoaded: true };
      update();
    },

    stop() {
      life = 'stopped';
      for (const unsubscribe of subscriptions.splice(0)) unsubscribe();
    },
  }));

  function followGap(): void {
    endGap();
    if (connectivity.isOnline()) store.setState({ isCutOff: false });
    else
      endGap = timers.after(SHORT_GAP_MS, () => {
        store.setState({ isCutOff: true });
        update();
      });
  }

  function update(): void {
    const pageId = seenPageId();
    const { isCutOff } = store.getState();
    const isNew = pageId !== null && earlyIds.isAwaited(pageId);
    const online = connectivity.isOnline() || (isNew && !isCutOff);
    const socketSettled = isNew || gateSocket.settled();
    const state = pageOpenState({ pageId, online, isCutOff, socketSettled, drawn, held });

    if (pageId === null || (state !== 'open' && state !== 'open-offline')) drawn = null;
    else if (drawn?.pageId !== pageId || drawn.state !== state) {
      drawn = { pageId, state, bodyLoaded: isNew };
      drawings += 1;
    }

    // The React key of the editor only changes together with `drawing`.
    const drawing = drawn && drawings;
    const socket = state === 'open' ? gateSocket.current() : null;
    const shown = store.getState();
    if (shown.state === state && shown.drawing === drawing && shown.socket === socket) return;
    store.setState({ state, drawing, socket, editorKey: drawn && `${drawn.pageId}:${drawn.state}` });
  }

  function follow(): void {
    const pageId = seenPageId();
    const online = connectivity.isOnline();
    if (pageId !== asked.pageId || online !== asked.online) {
      asked = { pageId, online };
      held = null;
      const isNewest = lookups.begin();
      if (pageId !== null && bodies) {
        if (!online) void lookUp(bodies, pageId, isNewest);
        else if (mayAskForSocketAgain(pageId)) gateSocket.ask();
      }
    }
    update();
  }

  /** A page that is already open keeps its socket, even if that is null. */
  function mayAskForSocketAgain(pageId: string): boolean {
    const isLive = drawn?.pageId === pageId && drawn.state === 'open';
    return life === 'started' && gateSocket.settled() && !gateSocket.current() && !isLive;
  }

  async function lookUp(within: HeldBodies, pageId: string, isNewest: () => boolean): Promise<void> {
    const isHeld = await lookUpHeldBody(within, earlyIds.currentId(pageId), isStopped);
    if (isStopped() || !isNewest() || seenPageId() !== pageId || connectivity.isOnline()) return;
    held = { pageId, isHeld };
    update();
  }

  return store;
}

async function lookUpHeldBody(bodies: HeldBodies, pageId: string, isStopped: () => boolean) {
  try {
    return await bodies.holdsBody(pageId);
  } catch (error) {
    if (!isStopped()) console.warn('[document] it is not known whether the device has the page body:', error);
    return false;
  }
}
