import type { LongNumber } from '../../../json/long-number';
import { cellText } from '../cell-text';
import { numberFromText } from '../field-values';

/** A number that is not finished yet, such as "1." */
const UNFINISHED = /\.(?:e|$)/i;

/**
 * The value to save for the text in a box. Undefined if it is not complete, such as "1." for a number. The saved value
 * is then kept.
 */
export function typedValueOf(kind: string, text: string): string | number | LongNumber | null | undefined {
  if (kind !== 'number') return text;
  // Chinese input methods may type full-width digits.
  const typed = text.normalize('NFKC').trim();
  if (typed === '') return null;
  return UNFINISHED.test(typed) ? undefined : (numberFromText(typed) ?? undefined);
}

/** The text that a box shows for a fixed value. */
export const shownFor = (value: unknown): string => cellText(value);
