import type { FieldDraft } from '../../custom-table/field-editor/field-draft';
import { holdsSameData } from '../../value/holds-same-data';
import type { ViewBody } from '../view-endpoints';
import type { LayoutFields } from './layout-fields';
import { KEEP_ONE_SHOWN } from './layout-guards';
import { drawnCards, layoutItemsOf, layoutPieceOf, type LayoutSlot } from './layout-list';

/** The fields of the tab 視圖欄位, as they were when the dialog was opened and as they are now. */
export interface LayoutLists {
  opened: readonly LayoutSlot[];
  slots: readonly LayoutSlot[];
}

/** Adding, renaming or disabling a field in the same dialog does not count as a change of the layout. */
export function fieldLayoutChanged(lists: LayoutLists, fields: LayoutFields): boolean {
  // A quick check, because this function runs at every keystroke in another tab.
  if (lists.slots === lists.opened) return false;
  const before = drawnCards(layoutItemsOf(lists.opened, fields));
  const now = drawnCards(layoutItemsOf(lists.slots, fields));
  return now.some(({ key, width, hidden, settings }, place) => {
    const was = before[place];
    return (
      was?.key !== key ||
      was.width !== width ||
      was.hidden !== hidden ||
      !holdsSameData(was.settings, settings)
    );
  });
}

/** Why the layout cannot be saved, or null. For example, all of its fields may have been disabled in another tab. */
export function fieldLayoutBlocker(lists: LayoutLists, fields: LayoutFields): string | null {
  if (!fieldLayoutChanged(lists, fields)) return null;
  const cards = drawnCards(layoutItemsOf(lists.slots, fields));
  return cards.every(({ hidden }) => hidden) ? KEEP_ONE_SHOWN : null;
}

/** The part of the save request for a changed layout, always with all fields that the view can show. */
export const fieldLayoutPiece = (
  { slots }: Pick<LayoutLists, 'slots'>,
  fields: LayoutFields,
  sentToken: (draft: FieldDraft) => string,
): Pick<ViewBody, 'field_layout'> => ({
  field_layout: layoutPieceOf(drawnCards(layoutItemsOf(slots, fields)), sentToken),
});
