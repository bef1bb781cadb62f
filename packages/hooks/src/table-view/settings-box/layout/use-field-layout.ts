/*
 * Turns the slots of the layout and the fields being edited into the cards that the tab draws. A
 * change in either store computes the list again. The commands go straight to the layout store,
 * and their effect comes back through `slots`.
 */
import { layoutFieldsOf } from '@velmora/core/table-view/field-layout/layout-fields';
import { canDragLayoutCard, canHideLayoutCard } from '@velmora/core/table-view/field-layout/layout-guards';
import { layoutItemsOf, type FieldLayoutItem } from '@velmora/core/table-view/field-layout/layout-list';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import type { FieldListStore } from '../../../custom-table/field-editor/field-list-store';
import { useSameParts } from '../../../shared/use-same-parts';
import type { FieldLayoutCommands, FieldLayoutStore } from './field-layout-store';

export interface FieldLayoutTab extends FieldLayoutCommands {
  /** The visible cards, the divider and the hidden cards. Those that have not changed keep their object. */
  items: readonly FieldLayoutItem[];
  canDrag(key: string): boolean;
  canHide(key: string): boolean;
}

/** The state of the tab 視圖欄位. It is updated when the fields in the same dialog are edited. */
export function useFieldLayout(
  store: FieldLayoutStore,
  fields: FieldListStore,
  editable: boolean,
): FieldLayoutTab {
  const slots = useStore(store, (state) => state.slots);
  // Each value is selected by itself. A single selector that built a new object would return a
  // different one on each read, and the memo below would never hold.
  const order = useStore(fields, (list) => list.order);
  const drafts = useStore(fields, (list) => list.drafts);
  const builtinHidden = useStore(fields, (list) => list.builtinHidden);
  const builtinLabels = useStore(fields, (list) => list.builtinLabels);
  const original = useStore(fields, (list) => list.original);
  const items = useSameParts(
    useMemo(
      () => layoutItemsOf(slots, layoutFieldsOf({ order, drafts, builtinHidden, builtinLabels, original })),
      [slots, order, drafts, builtinHidden, builtinLabels, original],
    ),
  );
  // Read without a subscription, because the commands are created once with the store and its
  // changes only replace `slots`.
  const { move, hide, show, setWidth, setSettings } = store.getState();
  return {
    items,
    move,
    hide,
    show,
    setWidth,
    setSettings,
    // Judged by the items of this render, and false for each card if the person may not edit.
    canDrag: (key) => editable && canDragLayoutCard(items, key),
    canHide: (key) => editable && canHideLayoutCard(items, key),
  };
}
