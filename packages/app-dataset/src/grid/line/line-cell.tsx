import { cn } from '@velmora/core/look/cn';
import type { ComponentProps } from 'react';
import { BODY_CELL_CLASS, type CellLook } from '../grid-looks';

interface LineCellProps extends ComponentProps<'td'> {
  columnId: string;
  look: CellLook | undefined;
}

/** A cell of a line. It does not scroll while its column is frozen. */
export function LineCell({ columnId, look, className, ...rest }: LineCellProps) {
  return (
    <td
      {...rest}
      {...look}
      data-column={columnId}
      className={cn(BODY_CELL_CLASS, look?.className, className)}
    />
  );
}
