import { isCardFilledByPeople } from '../../custom-table/field-layout/card-settings';
import { drawnCards, settingsCardOfItem, type FieldLayoutCard, type FieldLayoutItem } from './layout-list';

type Items = readonly FieldLayoutItem[];

/** Why a field cannot be hidden. */
export const KEEP_ONE_SHOWN = '至少要顯示一個可以填寫的欄位。';

/**
 * Whether the layout may be changed from `before` to `next`. At least one shown field must be one that a person can fill
 * in, because otherwise a row shows all its fields. This is not required if there was none before.
 */
export function isLayoutAllowed(next: Items, before: Items): boolean {
  const shown = shownCards(next);
  return shown.length > 0 && (shown.some(isFillable) || !shownCards(before).some(isFillable));
}

export const canHideLayoutCard = (items: Items, key: string): boolean =>
  shownCards(items).some((card) => card.key === key) &&
  isLayoutAllowed(
    items.filter((item) => item.key !== key),
    items,
  );

/** A shown 標題 is always first, and can only be hidden with its button. */
export const canDragLayoutCard = (items: Items, key: string): boolean =>
  items.some((item) => item.kind === 'card' && item.key === key && (item.builtin !== 'title' || item.hidden));

const shownCards = (items: Items): FieldLayoutCard[] => drawnCards(items).filter(({ hidden }) => !hidden);

const isFillable = (card: FieldLayoutCard) => isCardFilledByPeople(settingsCardOfItem(card));
