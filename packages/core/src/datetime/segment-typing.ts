/** What a typed part remembers between two keys. */
export interface SegmentTyping {
  /** No key has come since the part took the focus: the next digit starts it anew. */
  hasLeftFocus: boolean;
  /** A first 0 was typed and waits for its second digit. */
  lastKeyZero: boolean;
}

export const FRESH_TYPING: SegmentTyping = { hasLeftFocus: true, lastKeyZero: false };

/** The memory of a part whose next digit is added to what stands there. */
export const OPEN_TYPING: SegmentTyping = { hasLeftFocus: false, lastKeyZero: false };

/** The numbers of a date or a time that is typed part by part; null where a part is empty. */
export type Segments<Part extends string> = Readonly<Record<Part, number | null>>;

export interface TypedNumber {
  value: number | null;
  typing: SegmentTyping;
  moveToNext: boolean;
}

export interface TypedSegments<Part extends string> extends Omit<TypedNumber, 'value'> {
  segments: Segments<Part>;
}

/** Takes the last digit off a part, and tells whether that empties it; the next digit is added to what is left. */
export function eraseDigit<Part extends string>(
  part: Part,
  segments: Segments<Part>,
): { segments: Segments<Part>; typing: SegmentTyping; clearsValue: boolean } {
  const number = segments[part];
  const isLast = number !== null && number < 10;
  const left = number === null || isLast ? null : Math.floor(number / 10);
  return { segments: { ...segments, [part]: left }, typing: OPEN_TYPING, clearsValue: isLast };
}

/** A number moved by one, from either end of its range on to the other. */
export function cycled(number: number, direction: -1 | 1, min: number, max: number): number {
  const next = Math.min(number, max) + direction;
  if (next > max) return min;
  return next < min ? max : next;
}
