import { isTextSelection, type ChainedCommands, type Editor } from '@tiptap/core';
import { AllSelection, type Selection } from '@tiptap/pm/state';
import type { IconName } from '@velmora/core/look/icons';
import { LIST_KINDS, type ListKind } from '../nodes/lists/list-kinds';
import { openLink, type AskForAddress } from './link-commands';

/** The editor's name for the style or the block. */
export type FormatKind = 'bold' | 'code' | 'italic' | 'underline' | ListKind | 'link';

export interface FormatButton {
  kind: FormatKind;
  label: string;
  icon: IconName;
  /** A separator is drawn between buttons of different groups. */
  group: 'text' | 'list' | 'link';
}

/** The buttons of the tool bar for selected text, in their order. */
export const FORMAT_BUTTONS: readonly FormatButton[] = [
  { kind: 'bold', label: '粗體', icon: 'bold', group: 'text' },
  { kind: 'code', label: '行內程式碼', icon: 'code', group: 'text' },
  { kind: 'italic', label: '斜體', icon: 'italic', group: 'text' },
  { kind: 'underline', label: '底線', icon: 'underline', group: 'text' },
  { kind: 'bulletList', ...LIST_KINDS.bulletList, group: 'list' },
  { kind: 'orderedList', ...LIST_KINDS.orderedList, group: 'list' },
  { kind: 'taskList', ...LIST_KINDS.taskList, group: 'list' },
  { kind: 'link', label: '超連結', icon: 'link', group: 'link' },
];

/** The kinds that change the style of text and not its block. */
export const TEXT_STYLE_KINDS: readonly FormatKind[] = ['bold', 'code', 'italic', 'underline', 'link'];

const TOGGLES: Record<Exclude<FormatKind, 'link'>, (chain: ChainedCommands) => ChainedCommands> = {
  bold: (chain) => chain.toggleBold(),
  code: (chain) => chain.toggleCode(),
  italic: (chain) => chain.toggleItalic(),
  underline: (chain) => chain.toggleUnderline(),
  bulletList: (chain) => chain.toggleBulletList(),
  orderedList: (chain) => chain.toggleOrderedList(),
  taskList: (chain) => chain.toggleTaskList(),
};

export function runFormat(editor: Editor, kind: FormatKind, askForAddress: AskForAddress): void {
  if (kind === 'link') void openLink(editor, askForAddress);
  else TOGGLES[kind](editor.chain().focus()).run();
}

/** The link button always asks for an address, so it is never shown as active. */
export function isFormatActive(editor: Editor, kind: FormatKind): boolean {
  return kind !== 'link' && editor.isActive(kind);
}

/** Whether a selection contains text that can be styled. That excludes whole blocks, table cells and code. */
export function hasTextToFormat(selection: Selection): boolean {
  if (selection.empty || !(isTextSelection(selection) || selection instanceof AllSelection)) return false;
  let holdsWords = false;
  selection.$from.doc.nodesBetween(selection.from, selection.to, (node) => {
    holdsWords ||= node.isText;
    return !holdsWords && !node.type.spec.code;
  });
  return holdsWords;
}

export function isToolbarShown(
  editor: Editor,
  editable: boolean,
  pick: Selection = editor.state.selection,
): boolean {
  return editable && !editor.isDestroyed && hasTextToFormat(pick);
}
