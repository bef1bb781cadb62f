import { cn } from '@velmora/core/look/cn';
import { BOX_CLASS } from '@velmora/core/form/box-look';
import { keepOnWheel } from '@velmora/ui/form/text-box/keep-on-wheel';
import { pasteNumber } from '@velmora/ui/form/text-box/paste-number';
import type { ComponentProps } from 'react';

/** The arrow buttons would fill half of such a narrow input. The arrow keys work as well. */
const NO_ARROWS_CLASS = '[appearance:textfield] [&::-webkit-inner-spin-button]:appearance-none';

export function ToolbarNumberInput({ className, ...rest }: ComponentProps<'input'>) {
  return (
    <input
      onWheel={keepOnWheel}
      onPaste={pasteNumber}
      {...rest}
      type="number"
      className={cn(BOX_CLASS, NO_ARROWS_CLASS, 'h-8 shrink-0 px-1 py-0 text-center text-xs', className)}
    />
  );
}
