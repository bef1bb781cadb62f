import type { Editor } from '@tiptap/core';
import type { IconName } from '@velmora/core/look/icons';
import { FORMAT_BUTTONS, isFormatActive, TEXT_STYLE_KINDS } from '../format-commands';
import { activeBlockKey, rowsFor, type SlashItem } from '../slash-items';

/**
 * "block" if the person has opened the actions for a block, "text" if text is selected whose style can be changed, and
 * otherwise "insert".
 */
export type FormatBarMode = 'text' | 'insert' | 'block';

export interface FormatBarButton {
  key: string;
  label: string;
  icon: IconName;
  /** Buttons with the same group are shown together. */
  group: string;
  /** Whether the button is highlighted, because the selection already has its format or type. */
  lit: boolean;
  danger: boolean;
}

export interface FormatBarState {
  mode: FormatBarMode;
  buttons: readonly FormatBarButton[];
}

export interface FormatBarPress {
  mode: FormatBarMode;
  key: string;
}

/** A host that draws the editor's tool bar itself, for example above a phone's keyboard. */
export interface FormatBarHost {
  /** Null hides the bar. */
  show(state: FormatBarState | null): void;
  /** Returns the function that unsubscribes the listener. */
  onPress(listener: (press: FormatBarPress) => void): () => void;
}

export const BLOCK_ACTION_KEYS = {
  open: 'block:open',
  close: 'block:close',
  duplicate: 'block:duplicate',
  delete: 'block:delete',
} as const;

const PLAIN = { lit: false, danger: false };

const OPEN_ACTIONS_BUTTON: FormatBarButton = {
  ...PLAIN,
  key: BLOCK_ACTION_KEYS.open,
  label: '操作區塊',
  icon: 'more',
  group: 'open',
};

const BLOCK_ACTION_BUTTONS: readonly FormatBarButton[] = [
  { ...PLAIN, key: BLOCK_ACTION_KEYS.close, label: '關閉', icon: 'x', group: 'close' },
  { ...PLAIN, key: BLOCK_ACTION_KEYS.duplicate, label: '複製', icon: 'copy', group: 'steps' },
  { ...PLAIN, key: BLOCK_ACTION_KEYS.delete, label: '刪除', icon: 'trash', group: 'steps', danger: true },
];

export function buttonsOf(
  mode: FormatBarMode,
  editor: Editor,
  items: readonly SlashItem[],
): FormatBarButton[] {
  if (mode === 'text') return styleButtons(editor);
  if (mode === 'insert') return [OPEN_ACTIONS_BUTTON, ...rowButtons(editor, items)];
  return [...BLOCK_ACTION_BUTTONS, ...rowButtons(editor, rowsFor(editor, items))];
}

export function sameState(one: FormatBarState | null, other: FormatBarState | null): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}

function styleButtons(editor: Editor): FormatBarButton[] {
  return FORMAT_BUTTONS.filter(({ kind }) => TEXT_STYLE_KINDS.includes(kind)).map(
    ({ kind, label, icon, group }) => ({
      ...PLAIN,
      key: kind,
      label,
      icon,
      group,
      lit: isFormatActive(editor, kind),
    }),
  );
}

function rowButtons(editor: Editor, items: readonly SlashItem[]): FormatBarButton[] {
  const activeKey = activeBlockKey(items, editor);
  return items.map(({ key, title, icon, changesBlockType }) => ({
    ...PLAIN,
    key,
    label: title,
    icon,
    group: changesBlockType ? 'retype' : 'insert',
    lit: key === activeKey,
  }));
}
