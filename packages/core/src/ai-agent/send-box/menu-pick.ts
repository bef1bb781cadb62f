import type { ChatOption } from '../../conversation/chat-config';

/** The value of the menu entry 自動. It is also sent with the message. */
export const AUTO_PICK = 'auto';
export const AUTO_PICK_LABEL = '自動';

/** The choice in the model menu or the Thinking Level menu: 自動, or a specific value. */
export type MenuPick = { auto: true } | { auto: false; value: string };

export interface PickMenu {
  entries: Required<ChatOption>[];
  /** The value of the entry that has the check mark. */
  shownValue: string | null;
  /** The value that was picked. It differs from `shownValue` if it is no longer offered. */
  pickedValue: string | null;
  drawn: boolean;
}

export const AUTO: MenuPick = { auto: true };

export function exactPick(value: string): MenuPick {
  return { auto: false, value };
}

export function pickValueOf(pick: MenuPick): string {
  return pick.auto ? AUTO_PICK : pick.value;
}

export function pickFromValue(value: string): MenuPick {
  return value === AUTO_PICK ? AUTO : exactPick(value);
}

export function exactValueOf(pick: MenuPick): string | null {
  return pick.auto ? null : pick.value;
}

export function samePick(first: MenuPick, second: MenuPick): boolean {
  return exactValueOf(first) === exactValueOf(second);
}

/**
 * When the picked value is no longer offered, another entry has the check mark. Choosing that entry does change the
 * pick.
 */
export function changesThePick(menu: PickMenu, value: string): boolean {
  return value !== menu.pickedValue;
}

export function shownLabelOf(menu: PickMenu): string {
  return menu.entries.find((entry) => entry.value === menu.shownValue)?.label ?? '';
}

export function menuEntryOf({ value, label, description = '' }: ChatOption): Required<ChatOption> {
  return { value, label, description };
}
