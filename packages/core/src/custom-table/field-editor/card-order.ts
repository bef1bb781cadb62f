import { isDragging, isDropLast, isDropTarget, movedItems, type DragListState } from '../../drag/drag-list';
import type { BuiltinField } from '../table/builtin-names';

/**
 * The cards of a table's field list, counted from 0:
 *
 *     標題, the fields above 內容, 內容, the other fields
 *
 * A table keeps this as the order of its fields and how many of them stand above 內容.
 */
export interface CardOrder {
  order: string[];
  fieldsAboveContent: number;
}

/** These never equal the client key of a field. */
export const TITLE_CARD_KEY = 'builtin-title';
export const CONTENT_CARD_KEY = 'builtin-content';
export const BUILTIN_CARD_KEYS: Record<BuiltinField, string> = {
  title: TITLE_CARD_KEY,
  content: CONTENT_CARD_KEY,
};

/** Gaps between the cards, as a drag counts them. 標題 always stays the first card. */
export const ABOVE_TITLE = 0;
export const FIRST_SLOT = 1;

export type LayoutCard =
  | { kind: 'builtin'; builtin: BuiltinField; key: string }
  /** `index` counts the fields alone. */
  | { kind: 'field'; key: string; index: number };

export const contentPlace = (fieldCount: number, fieldsAboveContent: number): number =>
  Math.min(Math.max(fieldsAboveContent, 0), fieldCount);

/** The keys of all cards. */
export function merged(fields: readonly string[], fieldsAboveContent: number): string[] {
  const place = contentPlace(fields.length, fieldsAboveContent);
  return [TITLE_CARD_KEY, ...fields.slice(0, place), CONTENT_CARD_KEY, ...fields.slice(place)];
}

export const layoutCards = (fields: readonly string[], fieldsAboveContent: number): LayoutCard[] =>
  merged(fields, fieldsAboveContent).map((key): LayoutCard => {
    if (key === TITLE_CARD_KEY) return { kind: 'builtin', builtin: 'title', key };
    if (key === CONTENT_CARD_KEY) return { kind: 'builtin', builtin: 'content', key };
    return { kind: 'field', key, index: fields.indexOf(key) };
  });

export const landingSlot = (to: number): number => Math.max(to, FIRST_SLOT);

/** Null when nothing moves. */
export function movedCard(
  fields: readonly string[],
  fieldsAboveContent: number,
  from: number | null,
  to: number | null,
): CardOrder | null {
  if (from === null || from < FIRST_SLOT || to === null) return null;
  const cards = movedItems(merged(fields, fieldsAboveContent), from, landingSlot(to));
  if (!cards) return null;
  return {
    order: cards.filter((key) => key !== TITLE_CARD_KEY && key !== CONTENT_CARD_KEY),
    fieldsAboveContent: cards.indexOf(CONTENT_CARD_KEY) - 1,
  };
}

/** A new field stands right below 標題. */
export const withNewField = (
  fields: readonly string[],
  fieldsAboveContent: number,
  field: string,
): CardOrder => ({
  order: [field, ...fields],
  fieldsAboveContent: contentPlace(fields.length, fieldsAboveContent) + 1,
});

/** Null for a place without a field. */
export function withoutField(
  fields: readonly string[],
  fieldsAboveContent: number,
  index: number,
): CardOrder | null {
  if (fields[index] === undefined) return null;
  const place = contentPlace(fields.length, fieldsAboveContent);
  return {
    order: fields.toSpliced(index, 1),
    fieldsAboveContent: index < place ? place - 1 : place,
  };
}

export interface CardDragMarks {
  dragging: boolean;
  /** The drop lands before this card. */
  markedAbove: boolean;
  /** This is the last card, and the drop lands after it. */
  markedAfter: boolean;
}

export function cardDragMarks(state: DragListState, position: number, length: number): CardDragMarks {
  const { owner, to } = state;
  const landing = { ...state, to: to === null ? null : landingSlot(to) };
  return {
    dragging: isDragging(state, owner, position),
    markedAbove: isDropTarget(landing, owner, position),
    markedAfter: isDropLast(landing, owner, position, length),
  };
}
