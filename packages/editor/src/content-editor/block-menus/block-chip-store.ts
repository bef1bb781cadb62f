import type { Editor, Range } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { NodeSelection, Selection, type Transaction } from '@tiptap/pm/state';
import { systemTimers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { isRunPicked, runRange } from '../block-run';
import { carryBlocks } from '../carry-blocks';
import type { BlockMenuOptions } from './block-menus';
import { cornerOf, hideHandle, lockHandle, pointHandleAt, type Point } from './handle-commands';

const RELEASE_DRAG_MS = 50;

/** The block that the chip points at. Without one, `pos` is -1. */
export interface ChipBlock {
  node: Node | null;
  pos: number;
}

export interface BlockChipStore extends StoreApi<ChipBlock> {
  /** Takes the drag handle's report of the block under it. */
  onNodeChange(block: ChipBlock): void;
  /** The selected blocks, or else the chip's block while it still stands where it was reported. */
  chipTarget(): Range | null;
  /** The chip's target, after the selection and the focus have moved onto it. */
  menuTarget(): Range | null;
  /** Keeps the chip on the block that it pointed at before a change. */
  carry(before: ChipBlock, transactions: readonly Transaction[]): void;
  syncPin(): void;
  pinAgain(): void;
  /** Must hear the start of a drag in the capture phase, before the drag handle does. */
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
    const run = runRange(state.selection);
    if (run) return run;
    const { node, pos } = store.getState();
    if (!node || pos < 0 || pos + node.nodeSize > state.doc.content.size) return null;
    return state.doc.nodeAt(pos)?.eq(node) ? { from: pos, to: pos + node.nodeSize } : null;
  }

  /** A locked handle ignores the move, so it is unlocked for that moment. */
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
    // Even an empty transaction lets the editor add its closing line, which would count as an edit.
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
      if (!isRunPicked(editor)) {
        const selection = selectionOn(editor.state.doc, target);
        if (!selection) return null;
        editor.view.dispatch(editor.state.tr.setSelection(selection));
      }
      editor.view.focus();
      return target;
    },
    // After any change the drag handle falls back on the top-level block: from a list item on its whole list.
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
      if (!editor || !event.dataTransfer || !isRunPicked(editor)) return;
      const { $from, ranges } = editor.state.selection;
      // The drag handle carries a whole selection only if it points at one of its top-level blocks.
      const isHandleEnough = store.getState().pos === $from.pos && ($from.depth === 0 || ranges.length === 1);
      if (isHandleEnough) return;
      event.stopPropagation();
      dragRun(editor, event.dataTransfer);
    },
    // The editor hears no end of a drag that began outside it, and would put the blocks down at a later drop.
    onDragEnd() {
      const editor = options.editor();
      if (!editor) return;
      const carried = editor.view.dragging;
      cancelRelease();
      cancelRelease = timers.after(RELEASE_DRAG_MS, () => {
        if (editor.isDestroyed) return;
        if (editor.view.dragging === carried) editor.view.dragging = null;
        // The drag handle hid itself at the end of the drag, and would stay hidden beside the same block.
        pinAgain();
      });
    },
  };
}

function selectionOn(doc: Node, { from, to }: Range): Selection | null {
  if (doc.nodeAt(from)?.isLeaf) return NodeSelection.create(doc, from);
  return Selection.findFrom(doc.resolve(to - 1), -1);
}

function dragRun({ view, state: { doc, selection } }: Editor, dataTransfer: DataTransfer): void {
  view.dragging = { slice: selection.content(), move: true };
  dataTransfer.effectAllowed = 'move';
  dataTransfer.setData('text/plain', doc.textBetween(selection.from, selection.to, '\n'));
  const first = view.nodeDOM(selection.from);
  if (first instanceof Element) dataTransfer.setDragImage(first, 0, 0);
}
