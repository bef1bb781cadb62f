import type { Editor } from '@tiptap/core';
import type { Timers } from '@velmora/core/time/timers';
import { handleIconFor } from '../block-commands';
import { hasSelectedBlocks } from '../block-selection';
import type { SlashContext, SlashItem } from '../slash-items';
import { createBlockActionsStore, type BlockActionsStore } from './block-actions-store';
import { createBlockChipStore, type BlockChipStore } from './block-chip-store';
import type { PinRule } from './pin-rules';
import { createSlashMenuStore, type SlashMenuStore } from './slash-menu-store';

export interface BlockMenuOptions {
  editor(): Editor | null;
  isEditing(): boolean;
  menuItems: readonly SlashItem[];
  getContext(editor: Editor): SlashContext;
  listId: string;
  pinRule: PinRule;
  timers?: Timers;
}

export interface BlockMenus {
  /** 選擇區塊, the list that is opened by "/" and by the "+" next to an empty line. */
  slash: SlashMenuStore;
  /** 操作區塊, the menu that the grip opens. */
  actions: BlockActionsStore;
  /** The button in the left margin, which shows that "+" or that grip. */
  chip: BlockChipStore;
}

/** Creates the stores of one editor. They subscribe to nothing; `followEditor` updates them. */
export function createBlockMenus(options: BlockMenuOptions): BlockMenus {
  return {
    slash: createSlashMenuStore(options),
    actions: createBlockActionsStore(options),
    chip: createBlockChipStore(options),
  };
}

export function openFromChip(
  { currentTarget: button }: { currentTarget: EventTarget | null },
  { chip, slash, actions, editor }: BlockMenus & { editor: Editor },
): void {
  if (!(button instanceof HTMLElement)) return;
  // The caret must move before a menu opens, because moving the caret closes the menus.
  const target = chip.menuTarget();
  if (!target) return;
  if (handleIconFor(chip.getState().node) === 'grip' || hasSelectedBlocks(editor)) {
    slash.close();
    actions.openFromButton(button, target);
  } else {
    actions.close();
    slash.openFromButton(button);
  }
}
