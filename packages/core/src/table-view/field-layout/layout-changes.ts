import type { FieldDraft } from '../../custom-table/field-editor/field-draft';
import { takesSetting } from '../../custom-table/field-layout/card-settings';
import type { FieldLayoutEntry } from '../../custom-table/field-layout/field-layout';
import { holdsSameData } from '../../value/holds-same-data';
import type { ViewBody } from '../view-endpoints';
import type { LayoutFields } from './layout-fields';
import { KEEP_ONE_SHOWN } from './layout-guards';
import {
  drawnCards,
  layoutItemsOf,
  layoutPieceOf,
  sentKeyOf,
  settingsCardOfItem,
  type FieldLayoutCard,
  type LayoutSlot,
} from './layout-list';

/** The fields of the tab 視圖欄位, as they were when the dialog was opened and as they are now. */
export interface LayoutLists {
  opened: readonly LayoutSlot[];
  slots: readonly LayoutSlot[];
}

/** Adding, renaming or disabling a field in the same dialog does not count as a change of the layout. */
export function fieldLayoutChanged(lists: LayoutLists, fields: LayoutFields): boolean {
  // A quick check, because this function runs at every keystroke in another tab.
  if (lists.slots === lists.opened) return false;
  const { changed, isSameOrder } = changesOf(lists, fields);
  return changed.length > 0 || !isSameOrder;
}

/** Why the layout cannot be saved, or null. For example, all of its fields may have been disabled in another tab. */
export function fieldLayoutBlocker(lists: LayoutLists, fields: LayoutFields): string | null {
  if (!fieldLayoutChanged(lists, fields)) return null;
  const cards = drawnCards(layoutItemsOf(lists.slots, fields));
  return cards.every(({ hidden }) => hidden) ? KEEP_ONE_SHOWN : null;
}

/**
 * The part of the save request for a changed layout. The site keeps the entries that are not sent, and for those that
 * were only moved, their settings. So changes that others have made to other fields are kept.
 */
export function fieldLayoutPiece(
  lists: LayoutLists,
  /** Null if the view has no layout of its own yet. */
  stored: readonly FieldLayoutEntry[] | null,
  fields: LayoutFields,
  sentToken: (draft: FieldDraft) => string,
): Pick<ViewBody, 'field_layout' | 'field_layout_changed'> {
  const { now, changed: edited, isSameOrder } = changesOf(lists, fields);
  const changed = now.filter((card) => edited.includes(card) || hasLostDefault(card, lists.slots));
  if (!stored) return { field_layout: layoutPieceOf(now, sentToken) };
  const hasPlace = ({ key }: FieldLayoutCard) => stored.some(({ entry }) => entry === key);
  if (isSameOrder && now.every(hasPlace)) return { field_layout: layoutPieceOf(changed, sentToken) };
  return {
    field_layout: layoutPieceOf(now, sentToken),
    field_layout_changed: changed.map((card) => sentKeyOf(card, sentToken)),
  };
}

/**
 * Whether the view still has a default value that the field no longer accepts. It must be removed by the save, because
 * it is not shown to anybody.
 */
const hasLostDefault = (card: FieldLayoutCard, slots: readonly LayoutSlot[]) =>
  takesSetting('default_value', settingsCardOfItem(card)) &&
  !holdsSameData(
    slots.find(({ key }) => key === card.key)?.settings.default_value,
    card.settings.default_value,
  );

function changesOf({ opened, slots }: LayoutLists, fields: LayoutFields) {
  const before = drawnCards(layoutItemsOf(opened, fields));
  const now = drawnCards(layoutItemsOf(slots, fields));
  const heldBefore = new Map(before.map((card) => [card.key, card]));
  return {
    now,
    changed: now.filter((card) => {
      const was = heldBefore.get(card.key);
      return (
        !was ||
        was.width !== card.width ||
        was.hidden !== card.hidden ||
        !holdsSameData(was.settings, card.settings)
      );
    }),
    isSameOrder: now.every(({ key }, place) => key === before[place]?.key),
  };
}
