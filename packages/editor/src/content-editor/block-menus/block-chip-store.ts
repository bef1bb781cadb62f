import type { Editor, Range } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { NodeSelection, Selection, type Transaction } from '@tiptap/pm/state';
import { systemTimers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { hasSelectedBlocks, selectedBlocksRange } from '../block-selection';
import { carryBlocks } from '../carry-blocks';
import type { BlockMenuOptions } from './block-menus';
import { cornerOf, hideHandle, lockHandle, pointHandleAt, type Point } from './handle-commands';

const RELEASE_DRAG_MS = 50;

/** The block next to which the handle in the left margin is shown. Without a block, `pos` is -1. */
export interface ChipBlock {
  node: Node | null;
  pos: number;
}

export interface BlockChipStore extends StoreApi<ChipBlock> {
  /** Must be called when the drag handle reports another block. */
  onNodeChange(block: ChipBlock): void;
  /** Returns the selected blocks, or otherwise the handle's block if it is still at the reported position. */
  chipTarget(): Range | null;
  /** Moves the selection and the focus to the handle's blocks, and returns their range. */
  menuTarget(): Range | null;
  /** Keeps the handle next to the same block after a change. */
  carry(before: ChipBlock, transactions: readonly Transaction[]): void;
  /**
   * Moves the handle to the fixed place that the option `pinRule` returns now. If it returns none, the handle follows
   * the pointer again.
   */
  syncPin(): void;
  /**
   * Must be called if the handle's block or element has changed. Hides the handle, and then moves it to the place that
   * `pinRule` returns, if there is one.
   */
  pinAgain(): void;
  /** Must be called in the capture phase, before the library's own listener handles the start of the drag. */
  onDragStart(event: Pick<DragEvent, 'dataTransfer' | 'stopPropagation'>): void;
  onDragEnd(): void;
}

export function createBlockChipStore(options: BlockMenuOptions): BlockChipStore {
  const { pinRule, timers = systemTimers } = options;
  const store = createStore<ChipBlock>(() => ({ node: null, pos: -1 }));
  let pinnedKey: string | null = null;
  let cancelRelease = () => {};

  function chipTarget(): Range | null {
    const state = options.editor()?.state;
    if (!state) return null;
    const selected = selectedBlocksRange(state.selection);
    if (selected) return selected;
    const { node, pos } = store.getState();
    if (!node || pos < 0 || pos + node.nodeSize > state.doc.content.size) return null;
    return state.doc.nodeAt(pos)?.eq(node) ? { from: pos, to: pos + node.nodeSize } : null;
  }

  /** A locked handle ignores mouse moves, so it is unlocked for a moment. */
  function pointAt(editor: Editor, point: Point | null): void {
    if (pinnedKey !== null) lockHandle(editor, false);
    if (point) pointHandleAt(editor, point);
  }

  function syncPin(): void {
    const editor = options.editor();
    if (!editor) return;
    const pin = pinRule(editor);
    if ((pin?.key ?? null) === pinnedKey) return;
    pointAt(editor, pin?.point() ?? null);
    pinnedKey = pin?.key ?? null;
    if (pin) lockHandle(editor, true);
  }

  function pinAgain(): void {
    const editor = options.editor();
    // Only done if necessary, because even an empty transaction makes the editor add an empty last line, which would
    // count as an edit.
    if (editor && (store.getState().node || pinnedKey !== null)) hideHandle(editor);
    pinnedKey = null;
    syncPin();
  }

  return {
    ...store,
    onNodeChange: ({ node, pos }) => store.setState({ node, pos }),
    chipTarget,
    menuTarget() {
      const editor = options.editor();
      const target = chipTarget();
      if (!editor || !target) return null;
      if (!hasSelectedBlocks(editor)) {
        const selection = selectionOn(editor.state.doc, target);
        if (!selection) return null;
        editor.view.dispatch(editor.state.tr.setSelection(selection));
      }
      editor.view.focus();
      return target;
    },
    // After any change, the library's handle goes to the top-level block, for example from a list item to its whole
    // list.
    carry({ node, pos }, transactions) {
      const editor = options.editor();
      if (!editor || !node) return;
      const carried = carryBlocks({ from: pos, to: pos + node.nodeSize }, transactions);
      if (!carried) return pinAgain();
      const block = { node: editor.state.doc.nodeAt(carried.from), pos: carried.from };
      if (store.getState().node === block.node && store.getState().pos === block.pos) return;
      store.setState(block);
      pointAt(editor, cornerOf(editor, block.pos));
      if (pinnedKey !== null) lockHandle(editor, true);
    },
    syncPin,
    pinAgain,
    onDragStart(event) {
      const editor = options.editor();
      if (!editor || !event.dataTransfer || !hasSelectedBlocks(editor)) return;
      const { $from, ranges } = editor.state.selection;
      // The library's handle only drags a whole selection if it is next to one of its top-level blocks.
      const isHandleEnough = store.getState().pos === $from.pos && ($from.depth === 0 || ranges.length === 1);
      if (isHandleEnough) return;
      event.stopPropagation();
      dragSelectedBlocks(editor, event.dataTransfer);
    },
    // The editor does not notice the end of a drag that began outside it, and would insert the blocks at a later
    // drop.
    onDragEnd() {
      const editor = options.editor();
      if (!editor) return;
      const carried = editor.view.dragging;
      cancelRelease();
      cancelRelease = timers.after(RELEASE_DRAG_MS, () => {
        if (editor.isDestroyed) return;
        if (editor.view.dragging === carried) editor.view.dragging = null;
        // The library's handle hides itself at the end of the drag, and would stay hidden next to the same block.
        pinAgain();
      });
    },
  };
}

function selectionOn(doc: Node, { from, to }: Range): Selection | null {
  if (doc.nodeAt(from)?.isLeaf) return NodeSelection.create(doc, from);
  return Selection.findFrom(doc.resolve(to - 1), -1);
}

function dragSelectedBlocks({ view, state: { doc, selection } }: Editor, dataTransfer: DataTransfer): void {
  view.dragging = { slice: selection.content(), move: true };
  dataTransfer.effectAllowed = 'move';
  dataTransfer.setData('text/plain', doc.textBetween(selection.from, selection.to, '\n'));
  const first = view.nodeDOM(selection.from);
  if (first instanceof Element) dataTransfer.setDragImage(first, 0, 0);
}
