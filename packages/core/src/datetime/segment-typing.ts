/** The state of typing into one part of a date or a time. */
export interface SegmentTyping {
  /** True until the first key is pressed after the part got the focus. The next digit then replaces the old value. */
  replacesValue: boolean;
  /** A 0 was typed first, and the second digit is still missing. */
  lastKeyZero: boolean;
}

export const FRESH_TYPING: SegmentTyping = { replacesValue: true, lastKeyZero: false };

/** The state in which the next digit is added to the present ones. */
export const OPEN_TYPING: SegmentTyping = { replacesValue: false, lastKeyZero: false };

/** The numbers of a date or a time that is typed in parts. An empty part is null. */
export type Segments<Part extends string> = Readonly<Record<Part, number | null>>;

export interface TypedNumber {
  value: number | null;
  typing: SegmentTyping;
  moveToNext: boolean;
}

export interface TypedSegments<Part extends string> extends Omit<TypedNumber, 'value'> {
  segments: Segments<Part>;
}

/**
 * Removes the last digit of a part, and tells whether the part is empty now. The next digit is added to the remaining
 * ones.
 */
export function eraseDigit<Part extends string>(
  part: Part,
  segments: Segments<Part>,
): { segments: Segments<Part>; typing: SegmentTyping; clearsValue: boolean } {
  const number = segments[part];
  const isLast = number !== null && number < 10;
  const left = number === null || isLast ? null : Math.floor(number / 10);
  return { segments: { ...segments, [part]: left }, typing: OPEN_TYPING, clearsValue: isLast };
}

/** The number plus or minus one. After the end of the range it continues at the other end. */
export function cycled(number: number, direction: -1 | 1, min: number, max: number): number {
  const next = Math.min(number, max) + direction;
  if (next > max) return min;
  return next < min ? max : next;
}
