import { appliedSettings } from '@velmora/core/custom-table/field-layout/card-settings';
import type {
  CardSettings,
  FieldLayoutEntry,
  FieldWidth,
} from '@velmora/core/custom-table/field-layout/field-layout';
import { movedItems } from '@velmora/core/drag/drag-list';
import type { LayoutFields } from '@velmora/core/table-view/field-layout/layout-fields';
import { canDragLayoutCard, isLayoutAllowed } from '@velmora/core/table-view/field-layout/layout-guards';
import {
  layoutItemsOf,
  openingSlots,
  settingsCardOfItem,
  slotsInOrder,
  withCardHidden,
  withCardShown,
  withMissingSlots,
  type FieldLayoutCard,
  type LayoutSlot,
} from '@velmora/core/table-view/field-layout/layout-list';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface FieldLayoutCommands {
  /** `from` is the index of an item. `to` is the index of the gap between two items. The divider counts as an item. */
  move(from: number, to: number): void;
  hide(key: string): void;
  show(key: string): void;
  setWidth(key: string, width: FieldWidth): void;
  /** `settings` must contain all settings of the card. */
  setSettings(key: string, settings: CardSettings): void;
}

export interface FieldLayoutState extends FieldLayoutCommands {
  slots: readonly LayoutSlot[];
  /** The layout when the dialog was opened. */
  opened: readonly LayoutSlot[];
}

export type FieldLayoutStore = StoreApi<FieldLayoutState>;

export interface FieldLayoutOptions {
  /** The saved layout of the view, or that of the table. */
  stored: readonly FieldLayoutEntry[];
  /** The cards that are currently shown. */
  cards: readonly FieldLayoutEntry[];
  /** The current fields in the same dialog. */
  fields(): LayoutFields;
  editable(): boolean;
}

/** The tab 視圖欄位 in the settings of a view. */
export function createFieldLayoutStore({
  stored,
  cards,
  fields,
  editable,
}: FieldLayoutOptions): FieldLayoutStore {
  const opened = openingSlots(stored, cards);

  return createStore<FieldLayoutState>((set, get) => {
    const itemsNow = () => layoutItemsOf(get().slots, fields());

    function arrange(change: (keys: string[]) => readonly string[] | null): void {
      if (!editable()) return;
      const items = itemsNow();
      const keys = change(items.map(({ key }) => key));
      if (!keys) return;
      const slots = slotsInOrder(keys, get().slots, fields());
      if (isLayoutAllowed(layoutItemsOf(slots, fields()), items)) set({ slots });
    }

    function changeCard(
      key: string,
      change: (slot: LayoutSlot, card: FieldLayoutCard) => Partial<LayoutSlot>,
    ): void {
      const card = itemsNow().find((item) => item.key === key);
      if (!editable() || card?.kind !== 'card') return;
      const slots = withMissingSlots(get().slots, fields());
      set({ slots: slots.map((slot) => (slot.key === key ? { ...slot, ...change(slot, card) } : slot)) });
    }

    return {
      slots: opened,
      opened,

      move: (from, to) =>
        arrange((keys) =>
          canDragLayoutCard(itemsNow(), keys[from] ?? '') ? movedItems(keys, from, to) : null,
        ),
      hide: (key) => arrange((keys) => (keys.includes(key) ? withCardHidden(keys, key) : null)),
      show: (key) => arrange((keys) => (keys.includes(key) ? withCardShown(keys, key) : null)),
      setWidth: (key, width) => changeCard(key, (_slot, { builtin }) => (builtin ? {} : { width })),
      setSettings: (key, settings) =>
        changeCard(key, (slot, card) => ({
          settings: appliedSettings(slot.settings, settings, settingsCardOfItem(card)),
        })),
    };
  });
}
