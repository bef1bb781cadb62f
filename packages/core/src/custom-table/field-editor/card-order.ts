import { isDragging, isDropLast, isDropTarget, movedItems, type DragListState } from '../../drag/drag-list';
import type { BuiltinField } from '../table/builtin-names';

/**
 * The order of the cards in the field editor of a table:
 *
 *     標題, the fields above 內容, 內容, the other fields
 *
 * It is stored as the order of the fields and the number of those above 內容.
 */
export interface CardOrder {
  order: string[];
  fieldsAboveContent: number;
}

/** These keys never equal the client key of a field. */
const TITLE_CARD_KEY = 'builtin-title';
export const CONTENT_CARD_KEY = 'builtin-content';
export const BUILTIN_CARD_KEYS: Record<BuiltinField, string> = {
  title: TITLE_CARD_KEY,
  content: CONTENT_CARD_KEY,
};

/** The first position to which a card can be moved: the one below 標題, which always stays the first card. */
const FIRST_SLOT = 1;

export type LayoutCard =
  | { kind: 'builtin'; builtin: BuiltinField; key: string }
  /** `index` is the position among the fields only. */
  | { kind: 'field'; key: string; index: number };

export const contentPlace = (fieldCount: number, fieldsAboveContent: number): number =>
  Math.min(Math.max(fieldsAboveContent, 0), fieldCount);

/** The keys of all cards, including those of 標題 and 內容. */
export function cardKeysInOrder(fields: readonly string[], fieldsAboveContent: number): string[] {
  const place = contentPlace(fields.length, fieldsAboveContent);
  return [TITLE_CARD_KEY, ...fields.slice(0, place), CONTENT_CARD_KEY, ...fields.slice(place)];
}

export const layoutCards = (fields: readonly string[], fieldsAboveContent: number): LayoutCard[] =>
  cardKeysInOrder(fields, fieldsAboveContent).map((key): LayoutCard => {
    if (key === TITLE_CARD_KEY) return { kind: 'builtin', builtin: 'title', key };
    if (key === CONTENT_CARD_KEY) return { kind: 'builtin', builtin: 'content', key };
    return { kind: 'field', key, index: fields.indexOf(key) };
  });

const landingSlot = (to: number): number => Math.max(to, FIRST_SLOT);

/** Null if nothing moves. */
export function movedCard(
  fields: readonly string[],
  fieldsAboveContent: number,
  from: number | null,
  to: number | null,
): CardOrder | null {
  if (from === null || from < FIRST_SLOT || to === null) return null;
  const cards = movedItems(cardKeysInOrder(fields, fieldsAboveContent), from, landingSlot(to));
  if (!cards) return null;
  return {
    order: cards.filter((key) => key !== TITLE_CARD_KEY && key !== CONTENT_CARD_KEY),
    fieldsAboveContent: cards.indexOf(CONTENT_CARD_KEY) - 1,
  };
}

/** A new field is added right below 標題. */
export const withNewField = (
  fields: readonly string[],
  fieldsAboveContent: number,
  field: string,
): CardOrder => ({
  order: [field, ...fields],
  fieldsAboveContent: contentPlace(fields.length, fieldsAboveContent) + 1,
});

/** Null if there is no field at this position. */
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
  /** Whether the dragged card would land before this card. */
  markedAbove: boolean;
  /** Whether this is the last card, and the dragged card would land after it. */
  markedAfter: boolean;
}

export function cardDragMarks(state: DragListState, position: number, length: number): CardDragMarks {
  const landing = { ...state, to: state.to === null ? null : landingSlot(state.to) };
  return {
    dragging: isDragging(state, position),
    markedAbove: isDropTarget(landing, position),
    markedAfter: isDropLast(landing, position, length),
  };
}
