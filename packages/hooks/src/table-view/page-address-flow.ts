import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import type { AddressPick, AddressRow } from '@velmora/core/table-view/address-ports';
import {
  pageAddressRulesOf,
  pagePath,
  readPagePath,
  type PageAddress,
  type PageAddressRules,
  type PagePath,
} from '@velmora/core/table-view/page-path';
import {
  addressOf,
  addressPickOf,
  addressWithNoViewOf,
  isBare,
  samePath,
  shownOf,
} from '@velmora/core/table-view/page-path-rules';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { couldLoad, createLastView } from './last-view';
import { isAnyBoxOpen, type OpenBoxes } from './open-boxes';

export interface PageAddressFlow {
  /**
   * `settling` is true while it is not decided which views the page shows, because the address or the last visit is
   * still being restored.
   */
  store: StoreApi<{ settling: boolean }>;
  /** Returns the function that stops it. */
  start(): () => void;
  /** Must be called when the address has changed. */
  addressChanged(path: PagePath): void;
  /** The address of the view that is shown or being opened, without a row. */
  homePath(): string;
  /**
   * Called when the person leaves the page. From then on, nothing is selected, remembered or written to the address.
   */
  leave(): void;
}

export interface PageAddressFlowParts {
  page: TableViewKind;
  pick: AddressPick;
  row: AddressRow;
  writer: {
    write(path: string, options: { replace: boolean }): void;
    /** The current path. Includes a path that was just set but is not drawn yet. */
    shownPath(): string;
  };
  memory: Pick<LocalMemory, 'read' | 'write'>;
  /** The address with which the page is opened. */
  opening: PagePath;
  /**
   * The open dialogs. While there is one, the views of the last visit are not restored, and a view that others have
   * removed stays in the address, because any change of the address would close the dialog.
   */
  openBoxes?: Pick<StoreApi<OpenBoxes>, 'getState' | 'subscribe'>;
  rules?: PageAddressRules;
  /** Called if the address names a view that the page does not have, and no row that can be opened without it. */
  onNothingFound?(): void;
}

/**
 * Connects the selected view and the open row with the address of the page. When the person selects or opens something,
 * the address changes. When the address changes by a link, Back or Forward, the view and the row are opened.
 */
export function createPageAddressFlow(parts: PageAddressFlowParts): PageAddressFlow {
  const { page, pick, row, writer, memory, opening, openBoxes } = parts;
  const rules = parts.rules ?? pageAddressRulesOf(page);
  const runs = createLatestGate();
  let isRunning = () => false;
  let stops: (() => void)[] = [];

  /** The last address that was passed to `addressChanged`. */
  let here = shownOf(page, opening);
  let ownWrite: PagePath | null = null;

  /** The view in the address, until the list of the page has been read. */
  let waitingPick: string | null = null;
  let isPickingForPage = false;
  let hasPersonPicked = false;

  const shown = () => (isRunning() ? shownOf(page, readPagePath(page, writer.shownPath())) : here);
  const isAddressOurs = () => here.kind !== 'none';
  const pickedAlone = () => singleOf(pick.pickedIds());
  const pickOnScreen = () => waitingPick ?? pickedAlone();

  const go = (address: PageAddress, { replace }: { replace: boolean }) => {
    if (!isAddressOurs()) return;
    const path = pagePath(page, address);
    const next = readPagePath(page, path);
    if (samePath(next, shown())) return;
    ownWrite = next;
    writer.write(path, { replace });
  };
  let isWriteOwed = false;
  const isBoxOpen = () => openBoxes !== undefined && isAnyBoxOpen(openBoxes.getState());
  const writeScreen = () => {
    isWriteOwed = isBoxOpen();
    if (!isWriteOwed) go({ pickId: pickOnScreen(), rowId: row.opened() }, { replace: false });
  };

  const pickForPage = (change: () => void) => {
    isPickingForPage = true;
    try {
      change();
    } finally {
      isPickingForPage = false;
    }
  };

  /** The address can name only one view, so several are ticked in the page's list. */
  const tickLastViews = (ids: readonly string[]) => {
    endSettling();
    pickForPage(() => pick.tick?.(ids));
    lastView.keep(ids);
  };
  const lastView = createLastView({
    page,
    memory,
    addressWithNoView: () => addressWithNoViewOf(shown()),
    list: pick,
    mayRestore: () => !hasPersonPicked && !isBoxOpen(),
    open: (viewId) => go({ pickId: viewId, rowId: null }, { replace: true }),
    tick: pick.tick && tickLastViews,
    restored() {
      if (typeof addressPickOf(shown(), rules) !== 'string') release();
    },
  });

  const store = createStore(() => ({
    settling: lastView.restoring() || typeof addressPickOf(here, rules) === 'string',
  }));
  const endSettling = () => {
    if (store.getState().settling) store.setState({ settling: false });
  };

  /** If neither the address nor the last visit decides which views are shown, none is selected. */
  const release = () => {
    if (!store.getState().settling || waitingPick !== null || lastView.restoring() || !isAddressOurs())
      return;
    endSettling();
    pickForPage(() => pick.choose(null));
  };

  const followPick = () => {
    waitingPick = null;
    const named = addressPickOf(here, rules);
    if (named === undefined) return release();
    if (named === pickedAlone()) {
      if (named === null) release();
      return;
    }
    if (named === null) pickForPage(() => pick.choose(null));
    else void pickFromAddress(named);
  };

  const pickFromAddress = async (id: string) => {
    const isSameRun = isRunning;
    waitingPick = id;
    const isListRead = await couldLoad(pick);
    if (!isSameRun() || waitingPick !== id) return;

    waitingPick = null;
    endSettling();
    // If the list could not be read, the view is selected all the same, and is shown as soon as the list was read.
    if (!isListRead || pick.lists(id)) {
      pickForPage(() => pick.choose(id));
      lastView.keep([id]);
    } else {
      go({ pickId: null, rowId: addressOf(shown())?.rowId ?? null }, { replace: true });
      pickForPage(() => pick.choose(null));
      if (!addressOf(shown())?.rowId) parts.onNothingFound?.();
    }
  };

  const followRow = (hadRow: boolean) => {
    const address = addressOf(here);
    if (address?.rowId) void openFromAddress(address.rowId, address.pickId);
    // Also needed if the row is still being read, so that it does not open afterwards.
    else if (hadRow) row.close();
  };

  const openFromAddress = async (rowId: string, viewId: string | null) => {
    const isSameRun = isRunning;
    const opening = await row.open(rowId, viewId);
    if (!isSameRun() || opening !== 'no-view' || addressOf(shown())?.rowId !== rowId) return;
    go({ pickId: pickOnScreen(), rowId: null }, { replace: true });
  };

  const pickChanged = (ids: readonly string[]) => {
    waitingPick = null;
    endSettling();
    if (isPickingForPage) return;
    hasPersonPicked = true;
    lastView.keep(ids);
    if (singleOf(ids) !== addressPickOf(shown(), rules)) writeScreen();
  };

  const rowChanged = (rowId: string | null) => {
    // If the address selects another view, the dataset closes its row. This must not change the address again.
    if (isPickingForPage) return;
    if (rowId !== (addressOf(shown())?.rowId ?? null)) writeScreen();
  };

  const stop = () => {
    runs.begin();
    for (const end of stops) end();
    stops = [];
  };

  return {
    store,
    start() {
      isRunning = runs.begin();
      stops = [pick.subscribe(pickChanged), row.subscribe(rowChanged), lastView.start()];
      if (openBoxes) stops.push(openBoxes.subscribe(() => isWriteOwed && writeScreen()));
      followPick();
      followRow(false);
      return stop;
    },

    addressChanged(path) {
      const next = shownOf(page, path);
      const isOwnWrite = ownWrite !== null && samePath(ownWrite, next);
      ownWrite = null;
      if (samePath(next, here)) return;
      const before = here;
      here = next;
      // An address of another app means that this page is being left.
      if (!isRunning() || next.kind === 'none') return;

      if (addressPickOf(next, rules) !== addressPickOf(before, rules)) followPick();
      if (!isOwnWrite && isBare(next) && !lastView.restoring()) lastView.keep(pick.pickedIds());
      const rowBefore = addressOf(before)?.rowId ?? null;
      // If the page itself has changed the address, the dialog stays open, because it may show a new row, which has no id
      // yet.
      if (!isOwnWrite && (addressOf(next)?.rowId ?? null) !== rowBefore) followRow(rowBefore !== null);
    },

    homePath: () => pagePath(page, { pickId: pickOnScreen(), rowId: null }),

    leave() {
      stop();
      row.putAway?.();
    },
  };
}

const singleOf = (ids: readonly string[]): string | null => (ids.length === 1 ? ids[0]! : null);
