import { cn } from '@velmora/core/look/cn';
import type { ComponentProps } from 'react';

/** For the wrapper of a grid cell: while the focus is inside, a shortened value is shown completely. */
export const CELL_GROUP_CLASS = 'group/cell';

const BOX_CLASS = 'min-h-8.5 rounded-md border border-line px-2.5 py-1.5 text-sm';
/** The text is at the same position as in an input. */
const CELL_CLASS = 'border border-transparent px-2.5 py-1.5 text-sm';
const WORDS_CLASS = 'whitespace-pre-wrap wrap-anywhere';
const CUT_CLASS =
  'truncate group-focus-within/cell:whitespace-pre-wrap group-focus-within/cell:wrap-anywhere';

interface ShownValueProps extends ComponentProps<'div'> {
  inGrid?: boolean;
  cut?: boolean;
}

/** A read-only value. It is plain text, because a grid shows thousands of them. */
export function ShownValue({ inGrid = false, cut = false, className, ...rest }: ShownValueProps) {
  return (
    <div
      {...rest}
      className={cn(inGrid ? CELL_CLASS : BOX_CLASS, inGrid && cut ? CUT_CLASS : WORDS_CLASS, className)}
    />
  );
}
