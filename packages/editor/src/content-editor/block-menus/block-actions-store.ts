/*
 * Holds the state of the menu that acts on whole blocks, and of its submenu of block types.
 * Opening stores the blocks' range and a first position, `place` corrects that position, and
 * `carry` moves the range along with later changes. The commands read the range back and then
 * close the menu. One timer, shared by all methods, delays the closing of the submenu.
 */
import type { Editor, Range } from '@tiptap/core';
import type { Transaction } from '@tiptap/pm/state';
import { systemTimers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { deleteBlockAt, duplicateBlockAt } from '../block-commands';
import { carryBlocks } from '../carry-blocks';
import { activeBlockKey, rowsFor, type SlashItem } from '../slash-items';
import { closedBlockList, placedBlockList, type BlockList } from './block-list';
import type { BlockMenuOptions } from './block-menus';

/** Long enough to move the pointer over 複製 and 刪除 into the submenu. */
const SUBMENU_CLOSE_DELAY_MS = 300;

/**
 * `opener` and `target` are set when the menu opens and are null while it is closed. The position
 * keeps its last value.
 */
export interface BlockActionsState {
  open: boolean;
  opener: Element | null;
  /** The menu's position in the viewport. It is only an estimate until `place` is called. */
  left: number;
  top: number;
  placed: boolean;
  /** The block or blocks to which the menu applies. */
  target: Range | null;
  submenu: BlockList;
}

export interface BlockActionsStore extends StoreApi<BlockActionsState> {
  openFromButton(button: Element, target: Range): void;
  close(): void;
  /**
   * Follows the menu's blocks after a change by somebody else. Closes the menu if they were deleted, split or joined.
   */
  carry(transactions: readonly Transaction[]): void;
  place(left: number, top: number): void;
  openSubmenu(row: Element): void;
  scheduleSubmenuClose(): void;
  cancelSubmenuClose(): void;
  setSubmenuOpen(open: boolean): void;
  pickSubmenuRow(index: number): void;
  runChange(row: SlashItem): void;
  duplicateBlock(): void;
  deleteBlock(): void;
  /** Only stops the timer, so that the store still works after React's strict mode has mounted the menu again. */
  dispose(): void;
}

export function createBlockActionsStore(options: BlockMenuOptions): BlockActionsStore {
  const { menuItems, timers = systemTimers } = options;
  const store = createStore<BlockActionsState>(() => ({
    open: false,
    opener: null,
    left: 0,
    top: 0,
    placed: false,
    target: null,
    submenu: closedBlockList(menuItems),
  }));
  const { getState, setState } = store;
  // `setState` merges only the top level, so a change inside `submenu` needs a copy of the whole
  // object.
  const submenuWith = (changed: Partial<BlockList>) => ({ ...getState().submenu, ...changed });

  let cancelTimer = () => {};
  // Looks up `cancelTimer` at each call. Handing out `cancelTimer` itself would fix its first,
  // empty value.
  const stopTimer = () => cancelTimer();

  function close(): void {
    stopTimer();
    // `carry` also ends here when there is no target, so a closed menu must not notify its
    // subscribers again.
    if (!getState().open && !getState().submenu.open) return;
    setState({ open: false, opener: null, target: null, submenu: submenuWith({ open: false }) });
  }

  function setSubmenuOpen(open: boolean): void {
    if (!open) stopTimer();
    if (getState().submenu.open !== open) setState({ submenu: submenuWith({ open }) });
  }

  function runOnTarget(command: (editor: Editor, target: Range) => void): void {
    // Read before the command runs, because the command's own transaction may change or clear the
    // stored target through `carry`.
    const { target } = getState();
    const editor = options.editor();
    if (editor && target) command(editor, target);
    close();
  }

  return {
    ...store,
    openFromButton(opener, target) {
      // A close still pending from the previous menu would otherwise hit the new submenu.
      stopTimer();
      const editor = options.editor();
      const { left, bottom } = opener.getBoundingClientRect();
      const submenu = closedBlockList(editor ? rowsFor(editor, menuItems) : menuItems);
      // A button with its left edge at 40 and its bottom at 120 gives `left` 40 and `top` 120,
      // with `placed` false until the menu has been measured.
      setState({ open: true, opener, left, top: bottom, placed: false, target, submenu });
    },
    close,
    carry(transactions) {
      const { target } = getState();
      const carried = target && carryBlocks(target, transactions);
      if (carried) setState({ target: carried });
      else close();
    },
    place(left, top) {
      // A position that arrives after closing is dropped.
      if (getState().open) setState({ left, top, placed: true });
    },
    openSubmenu(row) {
      if (!getState().open) return;
      stopTimer();
      const editor = options.editor();
      const activeKey = editor && activeBlockKey(menuItems, editor);
      // Keeps the rows chosen when the menu opened, but marks the block's type afresh and selects
      // no row.
      setState({ submenu: placedBlockList(submenuWith({ index: -1, activeKey }), row, 'right', 'start') });
    },
    scheduleSubmenuClose() {
      stopTimer();
      // Each call restarts the delay: calls at 0 and 200 ms close the submenu at 500. The menu
      // itself stays open.
      cancelTimer = timers.after(SUBMENU_CLOSE_DELAY_MS, () => setSubmenuOpen(false));
    },
    cancelSubmenuClose: stopTimer,
    setSubmenuOpen,
    pickSubmenuRow: (index) => setState({ submenu: submenuWith({ index }) }),
    // The row gets the editor's context and not the range. It fits the same blocks because
    // `openFromChip` moves the selection to them before it opens the menu.
    runChange: (row) => runOnTarget((editor) => row.run(options.getContext(editor))),
    duplicateBlock: () => runOnTarget(duplicateBlockAt),
    deleteBlock: () => runOnTarget(deleteBlockAt),
    dispose: stopTimer,
  };
}
