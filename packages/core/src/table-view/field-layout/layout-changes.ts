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

/** The list of a 視圖欄位 tab, as the box opened on it and as it stands. */
export interface LayoutLists {
  opened: readonly LayoutSlot[];
  slots: readonly LayoutSlot[];
}

/** A field that is added, renamed or disabled in the same box changes no layout. */
export function fieldLayoutChanged(lists: LayoutLists, fields: LayoutFields): boolean {
  // A quick way out, because this also runs at each key that is typed in another tab.
  if (lists.slots === lists.opened) return false;
  const { changed, isSameOrder } = changesOf(lists, fields);
  return changed.length > 0 || !isSameOrder;
}

/** Other tabs may have turned off all that this layout shows. */
export function fieldLayoutBlocker(lists: LayoutLists, fields: LayoutFields): string | null {
  if (!fieldLayoutChanged(lists, fields)) return null;
  const cards = drawnCards(layoutItemsOf(lists.slots, fields));
  return cards.every(({ hidden }) => hidden) ? KEEP_ONE_SHOWN : null;
}

/**
 * What a save sends of a changed layout. The site keeps the entries that are not sent where they are, and of those that
 * only take another place, the settings. So the save undoes nothing that a colleague changed on other cards meanwhile.
 */
export function fieldLayoutPiece(
  lists: LayoutLists,
  /** Null for a view that keeps no layout yet. */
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

/** The view still keeps a Default Value that the card's field no longer takes. Nobody can see it to take it away. */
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
