export interface ChipsLine {
  /** The widths of all chips, in pixels. */
  chips: readonly number[];
  line: number;
  /** The width of the "+6" that counts the hidden chips. 0 until it has been drawn. */
  mark: number;
  gap: number;
}

/** How many chips fit on one line: all of them, or as many as leave room for the "+6". */
export function fittingChips({ chips, line, mark, gap }: ChipsLine): number {
  let usedWidth = -gap;
  let beforeMark = 0;
  for (const [at, width] of chips.entries()) {
    usedWidth += gap + width;
    if (usedWidth > line) return beforeMark;
    if (usedWidth + gap + mark <= line) beforeMark = at + 1;
  }
  return chips.length;
}
