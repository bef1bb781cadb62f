import { exactNumber } from '../../../form/exact-number';
import { cellText } from '../cell-text';

/** As it stands while a person types on: "1." */
const UNFINISHED = /\.(?:e|$)/i;

/**
 * The saved value that the text in a box means. Undefined while it means none yet, as a number on its way ("1.") does:
 * then the saved value stays as it is.
 */
export function typedValueOf(kind: string, text: string): string | number | null | undefined {
  if (kind !== 'number') return text;
  // A Chinese input method may type full-width digits.
  const typed = text.normalize('NFKC').trim();
  if (typed === '') return null;
  return UNFINISHED.test(typed) ? undefined : (exactNumber(typed) ?? undefined);
}

/** What a box shows for a fixed value. */
export const shownFor = (value: unknown): string => cellText(value);
