import {
  idNamedBy,
  isDocumentAddress,
  isSameDocumentAddress,
  pagePartOf,
  pathOfPage,
  serverPageIdFor,
  type ServerPage,
} from '@velmora/core/document/page-address';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import type { Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { holdsPage, type PageTreeState, type PageTreeStore } from '../tree/page-tree-store';
import { SYNC_WAIT_MS } from '../tree/when-synced';
import { createRowWait } from './row-wait';

export interface OpenPageState {
  selectedId: string | null;
  /** Keeps its identity while its fields are unchanged. Null while the tree does not hold the page. */
  selectedPage: SidebarPageRow | null;
  /** The Custom Link or id in the address whose row has not arrived yet. */
  waitingPart: string | null;
  addressNamesNoPage: boolean;
  /** Opens a page, or none, and writes its address. */
  select(id: string | null, how?: 'push' | 'replace'): void;
  /** Returns whether the tree holds a page with that Custom Link or id. */
  openByPart(part: string): boolean;
  /** Call it once the tree has its first snapshot. Moves of the address before that are ignored. */
  openAddressed(path: string, serverPage: ServerPage | null): void;
  /** Call it at every move of the address, also at those that this store wrote. */
  followAddress(path: string): void;
  stop(): void;
}

export type OpenPageStore = StoreApi<OpenPageState>;

export interface OpenPageParts {
  tree: Pick<PageTreeStore, 'getState' | 'subscribe'>;
  writeAddress(path: string, options: { replace: boolean }): void;
  syncWaitMs?: number;
  /** Told of each page that the store opens itself, but not of Back and Forward. */
  onSelect?(id: string | null): void;
  timers?: Pick<Timers, 'after'>;
}

/** Which page is open, kept in step with the address in both directions. */
export function createOpenPageStore(parts: OpenPageParts): OpenPageStore {
  const { tree, writeAddress, syncWaitMs = SYNC_WAIT_MS, onSelect, timers } = parts;
  let isStopped = false;
  let wasAddressed = false;
  let shownPath: string | null = null;

  const rowWait = createRowWait(syncWaitMs, () => update({ waitingPart: null }), timers);
  const unsubscribe = tree.subscribe(followTree);
  const openable = () => tree.getState().pages.concat(tree.getState().archivedPages);
  const shownPart = () => (shownPath === null ? null : pagePartOf(shownPath));
  const waitFor = (part: string | null) => (rowWait.waitFor(part) ? { waitingPart: part } : {});

  const store = createStore<OpenPageState>()(() => ({
    selectedId: null,
    selectedPage: null,
    waitingPart: null,
    addressNamesNoPage: false,
    select,

    openByPart(part) {
      const id = idNamedBy(openable(), part);
      if (id !== null) select(id);
      return id !== null;
    },

    openAddressed(path, serverPage) {
      if (isStopped) return;
      const serverPageId = wasAddressed ? null : serverPageIdFor(serverPage, path);
      wasAddressed = true;
      openAt(path, serverPageId);
    },

    followAddress(path) {
      if (isStopped || !wasAddressed || !isDocumentAddress(path)) return;
      if (shownPath !== null && isSameDocumentAddress(path, shownPath)) return;
      shownPath = path;
      const id = idNamedBy(openable(), shownPart());
      update({ selectedId: id, ...waitFor(id === null ? shownPart() : null) });
    },

    stop() {
      isStopped = true;
      rowWait.stop();
      unsubscribe();
    },
  }));

  function update(change: Partial<Pick<OpenPageState, 'selectedId' | 'waitingPart'>> = {}): void {
    const { selectedId, waitingPart, selectedPage: before } = { ...store.getState(), ...change };
    const rows = openable();
    const row = rows.find(({ id }) => id === selectedId) ?? null;
    const part = shownPart();
    // The open page counts even when the address still holds a Custom Link that it has given up.
    const isMissing = part !== null && row === null && idNamedBy(rows, part) === null;
    store.setState({
      selectedId,
      waitingPart,
      selectedPage: holdsSameData(row, before) ? before : row,
      addressNamesNoPage: isMissing && waitingPart === null && tree.getState().caughtUp,
    });
  }

  function select(id: string | null, how: 'push' | 'replace' = 'push'): void {
    if (isStopped) return;
    const path = pathOfPage(openable(), id);
    shownPath = path;
    onSelect?.(id);
    update({ selectedId: id, ...waitFor(null) });
    writeAddress(path, { replace: how === 'replace' });
  }

  function openAt(path: string, serverPageId: string | null): void {
    shownPath = path;
    const { pages, archived } = tree.getState();
    if (serverPageId !== null && !holdsPage(pages, serverPageId)) {
      onSelect?.(serverPageId);
      update({
        selectedId: serverPageId,
        ...waitFor(holdsPage(archived, serverPageId) ? null : shownPart()),
      });
      return;
    }
    const id = serverPageId ?? idNamedBy(openable(), shownPart());
    if (id === null) update(waitFor(shownPart()));
    else select(id, 'replace');
  }

  function followTree(now: PageTreeState, before: PageTreeState): void {
    const rowsChanged = now.pages !== before.pages || now.archivedPages !== before.archivedPages;
    if (!rowsChanged && now.caughtUp === before.caughtUp) return;

    const { selectedId } = store.getState();
    if (!rowsChanged || rowWait.pending() === null || shownPath === null) update();
    else if (shownPart() !== rowWait.pending()) update(waitFor(null));
    else if (selectedId === null) openAt(shownPath, null);
    else update(holdsPage(openable(), selectedId) ? waitFor(null) : {});
  }

  return store;
}
