import type { Editor, EditorEvents, Range } from '@tiptap/core';
import type { Selection } from '@tiptap/pm/state';
import { deleteBlockAt, duplicateBlockAt } from '../block-commands';
import type { BlockMenus } from '../block-menus/block-menus';
import { carryBlocks } from '../carry-blocks';
import { comesFromOthers } from '../change-mapping';
import { hasTextToFormat, runFormat, TEXT_STYLE_KINDS } from '../format-commands';
import type { AskForAddress } from '../link-commands';
import { rowsFor, type SlashContext, type SlashItem } from '../slash-items';
import {
  BLOCK_ACTION_KEYS,
  buttonsOf,
  sameState,
  type FormatBarHost,
  type FormatBarMode,
  type FormatBarPress,
  type FormatBarState,
} from './format-bar-state';

export interface FormatBarParts {
  items: readonly SlashItem[];
  context(editor: Editor): SlashContext;
  askForAddress: AskForAddress;
  /** Returns the block next to the block handle, or the selected blocks. */
  blockTarget(): Range | null;
}

export interface HostFormatBar {
  /** Returns the function that stops following. */
  follow(editor: Editor): () => void;
  openBlockActions(target: Range): void;
}

/** Tells a host what its tool bar must show, and runs the actions of the buttons that were pressed. */
export function createHostFormatBar(host: FormatBarHost, parts: FormatBarParts): HostFormatBar {
  let followed: Editor | null = null;
  let blockActions: { target: Range; selection: Selection } | null = null;
  /** Undefined until the host was first told something. */
  let told: FormatBarState | null | undefined;

  function modeOf(editor: Editor): FormatBarMode | null {
    if (editor.isDestroyed || !editor.isEditable) return null;
    if (blockActions) return 'block';
    if (!editor.isFocused) return null;
    return hasTextToFormat(editor.state.selection) ? 'text' : 'insert';
  }

  function tell(): void {
    const mode = followed && modeOf(followed);
    const state = followed && mode && { mode, buttons: buttonsOf(mode, followed, parts.items) };
    if (told !== undefined && sameState(told, state)) return;
    told = state;
    host.show(state);
  }

  function closeBlockActions(): void {
    blockActions = null;
    tell();
  }

  function openBlockActions(target: Range): void {
    if (!followed || followed.isDestroyed || !followed.isEditable) return;
    blockActions = { target, selection: followed.state.selection };
    tell();
  }

  function followTransaction({
    editor,
    transaction,
    appendedTransactions,
  }: EditorEvents['transaction']): void {
    const { selection } = editor.state;
    if (blockActions && comesFromOthers(transaction)) {
      const target = carryBlocks(blockActions.target, [transaction, ...appendedTransactions]);
      blockActions = target && { target, selection };
    } else if (transaction.docChanged || !blockActions?.selection.eq(selection)) {
      blockActions = null;
    }
    tell();
  }

  function press({ mode, key }: FormatBarPress): void {
    const editor = followed;
    // When this is called, the editor may already be in another state.
    if (!editor || modeOf(editor) !== mode) return;
    const runRow = (rows: readonly SlashItem[]) =>
      rows.find((row) => row.key === key)?.run(parts.context(editor));

    if (mode === 'text') {
      const kind = TEXT_STYLE_KINDS.find((each) => each === key);
      if (kind) runFormat(editor, kind, parts.askForAddress);
    } else if (blockActions) {
      const { target } = blockActions;
      blockActions = null;
      if (key === BLOCK_ACTION_KEYS.duplicate) duplicateBlockAt(editor, target);
      else if (key === BLOCK_ACTION_KEYS.delete) deleteBlockAt(editor, target);
      else runRow(rowsFor(editor, parts.items));
    } else if (key === BLOCK_ACTION_KEYS.open) {
      const target = parts.blockTarget();
      if (target) openBlockActions(target);
    } else {
      runRow(parts.items);
    }
    tell();
  }

  return {
    openBlockActions,
    follow(editor) {
      followed = editor;
      editor
        .on('focus', tell)
        .on('blur', closeBlockActions)
        .on('transaction', followTransaction)
        .on('update', tell);
      const stopPresses = host.onPress(press);
      closeBlockActions();
      return () => {
        editor
          .off('focus', tell)
          .off('blur', closeBlockActions)
          .off('transaction', followTransaction)
          .off('update', tell);
        stopPresses();
        if (followed !== editor) return;
        followed = null;
        closeBlockActions();
      };
    },
  };
}

/** Handles a click on the block handle if the host draws the tool bar. */
export function openChipOnBar({ chip }: BlockMenus, bar: HostFormatBar): void {
  const target = chip.menuTarget();
  if (target) bar.openBlockActions(target);
}
