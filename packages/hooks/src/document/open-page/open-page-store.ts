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
import { earlyIds } from '@velmora/core/http/early-ids';
import type { Timers } from '@velmora/core/time/timers';
import { hasDialogs, onceDialogsAreClosed } from '@velmora/core/web/leave/dialogs-of-page';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { holdsPage, type PageTreeState, type PageTreeStore } from '../tree/page-tree-store';
import { createRowWait } from './row-wait';

export interface OpenPageState {
  selectedId: string | null;
  /** The object stays the same while its fields have not changed. Null if the page is not in the tree. */
  selectedPage: SidebarPageRow | null;
  /** The Custom Link or id in the address, if its row has not synced yet. */
  waitingPart: string | null;
  addressNamesNoPage: boolean;
  /** Opens a page, or none, and changes the address. If the open page has unsaved work, the person is asked first. */
  select(id: string | null): void;
  /** Like `select`, but resolves to whether the page was opened. */
  trySelect(id: string | null): Promise<boolean>;
  /** Opens the page with this Custom Link or id. Returns false if the tree does not contain it. */
  openByPart(part: string): boolean;
  /** Must be called when the tree was read for the first time. Until then, changes of the address are ignored. */
  openAddressed(path: string, serverPage: ServerPage | null): void;
  /** Must be called whenever the address changes, even if this store has changed it. */
  followAddress(path: string): void;
  stop(): void;
}

export type OpenPageStore = StoreApi<OpenPageState>;

export interface OpenPageParts {
  tree: Pick<PageTreeStore, 'getState' | 'subscribe'>;
  writeAddress(path: string, options: { replace: boolean }): void;
  /** Returns whether the open page may be left. Asks the person if something on it would be lost. */
  mayLeave?(to: string): true | Promise<boolean>;
  timers?: Pick<Timers, 'after'>;
}

/** Which page is open. The address and the open page are kept in sync in both directions. */
export function createOpenPageStore(parts: OpenPageParts): OpenPageStore {
  const { tree, writeAddress, mayLeave = () => true, timers } = parts;
  let isStopped = false;
  let wasAddressed = false;
  let shownPath: string | null = null;

  let stopWaiting = () => {};

  /** Whether the open page was just created here. It then exists, even if its row syncs late. */
  let isNew = false;
  const rowWait = createRowWait(() => isNew || update({ waitingPart: null }), timers);
  const unsubscribe = tree.subscribe(followTree);
  const openable = () => tree.getState().pages.concat(tree.getState().archivedPages);
  const shownPart = () => {
    const part = shownPath === null ? null : pagePartOf(shownPath);
    return part && earlyIds.currentId(part);
  };
  const waitFor = (part: string | null) => (rowWait.waitFor(part) ? { waitingPart: part } : {});

  const store = createStore<OpenPageState>()(() => ({
    selectedId: null,
    selectedPage: null,
    waitingPart: null,
    addressNamesNoPage: false,
    select: (id) => void trySelect(id),
    trySelect,

    openByPart(part) {
      const id = idNamedBy(openable(), part);
      if (id !== null) void trySelect(id);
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
      isNew = false;
      const part = shownPart();
      const id = idNamedBy(openable(), part);
      update({ selectedId: id, ...waitFor(id === null ? part : null) });
      // The address still has the id that the page had before the site created it.
      if (id !== null && part !== pagePartOf(path)) open(id, 'replace');
    },

    stop() {
      isStopped = true;
      rowWait.stop();
      stopWaiting();
      unsubscribe();
    },
  }));

  function update(change: Partial<Pick<OpenPageState, 'selectedId' | 'waitingPart'>> = {}): void {
    const { selectedId, waitingPart, selectedPage: before } = { ...store.getState(), ...change };
    const rows = openable();
    const row = rows.find(({ id }) => id === selectedId) ?? null;
    const part = shownPart();
    // The open page is found even if the address still contains its former Custom Link.
    const isMissing = part !== null && row === null && idNamedBy(rows, part) === null;
    stopWaiting();
    if (isMissing && before?.id === selectedId && hasDialogs()) {
      stopWaiting = onceDialogsAreClosed(update);
      return store.setState({ waitingPart });
    }
    store.setState({
      selectedId,
      waitingPart,
      selectedPage: holdsSameData(row, before) ? before : row,
      addressNamesNoPage: isMissing && waitingPart === null && tree.getState().caughtUp,
    });
  }

  async function trySelect(id: string | null, how: 'push' | 'replace' = 'push'): Promise<boolean> {
    const { selectedId } = store.getState();
    const answer =
      isStopped || selectedId === null || id === selectedId || mayLeave(pathOfPage(openable(), id));
    // Without a question, the page opens during the press.
    const isLeft = answer === true || (await answer);
    if (isLeft) open(id, how);
    return isLeft;
  }

  function open(id: string | null, how: 'push' | 'replace'): void {
    if (isStopped) return;
    const path = pathOfPage(openable(), id);
    shownPath = path;
    isNew = id !== null && !holdsPage(openable(), id);
    update({ selectedId: id, ...waitFor(isNew ? shownPart() : null) });
    writeAddress(path, { replace: how === 'replace' });
  }

  function openAt(path: string, serverPageId: string | null): void {
    shownPath = path;
    const { pages, archived } = tree.getState();
    if (serverPageId !== null && !holdsPage(pages, serverPageId)) {
      update({
        selectedId: serverPageId,
        ...waitFor(holdsPage(archived, serverPageId) ? null : shownPart()),
      });
      return;
    }
    const id = serverPageId ?? idNamedBy(openable(), shownPart());
    if (id === null) update(waitFor(shownPart()));
    else void trySelect(id, 'replace');
  }

  function followTree(now: PageTreeState, before: PageTreeState): void {
    const rowsChanged = now.pages !== before.pages || now.archivedPages !== before.archivedPages;
    if (!rowsChanged && now.caughtUp === before.caughtUp) return;

    const { selectedId, selectedPage } = store.getState();
    const pending = rowWait.pending();
    // The site has created the open page, which now has another id.
    if (selectedId !== null && earlyIds.currentId(selectedId) !== selectedId)
      open(earlyIds.currentId(selectedId), 'replace');
    else if (!rowsChanged || pending === null || shownPath === null) update();
    else if (shownPart() !== earlyIds.currentId(pending)) update(waitFor(null));
    else if (selectedId === null) openAt(shownPath, null);
    else update(holdsPage(openable(), selectedId) ? waitFor(null) : {});

    const { selectedPage: page } = store.getState();
    // With the former Custom Link, the page would not be found after a reload.
    if (page && page.id === selectedPage?.id && page.slug !== selectedPage.slug) open(page.id, 'replace');
  }

  return store;
}
