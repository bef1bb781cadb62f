import type { Editor, Range } from '@tiptap/core';
import type { Transaction } from '@tiptap/pm/state';
import { isComposing } from '@velmora/core/web/keyboard/word-composition';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { carryBlocks } from '../carry-blocks';
import { activeBlockKey, filterSlashItems, type SlashItem } from '../slash-items';
import {
  caretReference,
  closedBlockList,
  placedBlockList,
  type BlockList,
  type CaretCoords,
} from './block-list';
import type { BlockMenuOptions } from './block-menus';
import { slashQueryAt, takesBlockList, type SlashQuery } from './slash-query';

export interface SlashMenuStore extends StoreApi<{ list: BlockList; listId: string }> {
  /** Looks for a "/" query in the caret's line, after the person has changed the text or moved the caret. */
  detect(): void;
  /** Adjusts to a change by somebody else, which never opens the list or changes the selected row. */
  carry(transactions: readonly Transaction[]): void;
  run(row: SlashItem): void;
  openFromButton(button: Element): void;
  /** Returns true if it has handled the key. */
  handleKeydown(event: Pick<KeyboardEvent, 'key'>): boolean;
  pick(index: number): void;
  setOpen(open: boolean): void;
  close(): void;
}

export function createSlashMenuStore(options: BlockMenuOptions): SlashMenuStore {
  const { menuItems, listId } = options;
  const store = createStore(() => ({ list: closedBlockList(menuItems), listId }));
  const list = () => store.getState().list;
  const change = (changed: Partial<BlockList>) => store.setState({ list: { ...list(), ...changed } });

  /** Only set while the list is open because of a typed "/". `query` is the text by which the list is filtered. */
  let slash: (SlashQuery & { coords: CaretCoords }) | null = null;
  /** The caret's line, while the list is open because of the "+". */
  let line: Range | null = null;

  function setOpen(open: boolean): void {
    if (!open) slash = line = null;
    if (list().open !== open) change({ open });
  }
  const close = () => setOpen(false);

  function rowsAt(editor: Editor, query: string) {
    const items = filterSlashItems(menuItems, query);
    return { items, index: 0, activeKey: activeBlockKey(menuItems, editor) };
  }

  function detect({ keepsPick }: { keepsPick: boolean }): void {
    const editor = options.editor();
    if (!editor || !options.isEditing() || !takesBlockList(editor.state.selection)) return close();
    const found = slashQueryAt(editor.state.selection.$from);
    if (!found) {
      if (slash) close();
      else if (list().open) line = caretLine(editor);
      return;
    }

    const coords = editor.view.coordsAtPos(found.from);
    const stays = slash?.from === found.from && isSamePlace(slash.coords, coords);
    // An unfinished composition would match nothing, so the list does not change until it has ended.
    const composes = isComposing();
    const query = composes && slash ? slash.query : found.query;
    const keepsRows = slash?.query === query && (keepsPick || composes);
    const next = keepsRows ? list() : { ...list(), ...rowsAt(editor, query) };
    slash = { ...found, query, coords };
    store.setState({ list: stays ? next : placedBlockList(next, caretReference(coords)) });
  }

  function run(row: SlashItem): void {
    const editor = options.editor();
    if (!editor) return;
    if (slash) editor.chain().focus().deleteRange(slash).run();
    row.run(options.getContext(editor));
    close();
  }

  return {
    ...store,
    detect: () => detect({ keepsPick: false }),
    carry(transactions) {
      if (slash) return detect({ keepsPick: true });
      line &&= carryBlocks(line, transactions);
      if (!line) close();
    },
    run,
    openFromButton(button) {
      const editor = options.editor();
      if (!editor) return;
      slash = null;
      line = caretLine(editor);
      // A copy of the button's position, because the button moves to other lines while the list is open.
      const reference = caretReference(button.getBoundingClientRect());
      store.setState({ list: placedBlockList({ ...list(), ...rowsAt(editor, '') }, reference) });
    },
    handleKeydown({ key }) {
      const { open, items, index } = list();
      if (!open) return false;
      if (key === 'Enter') {
        if (items[index]) run(items[index]);
        return true;
      }
      if (key !== 'ArrowDown' && key !== 'ArrowUp') return false;
      const step = key === 'ArrowDown' ? 1 : -1;
      if (items.length > 0) change({ index: (index + step + items.length) % items.length });
      return true;
    },
    pick: (index) => change({ index }),
    setOpen,
    close,
  };
}

function caretLine({ state }: Editor): Range | null {
  const { $from } = state.selection;
  return $from.depth > 0 ? { from: $from.before(), to: $from.after() } : null;
}

function isSamePlace(one: CaretCoords, other: CaretCoords): boolean {
  return one.left === other.left && one.top === other.top && one.bottom === other.bottom;
}
