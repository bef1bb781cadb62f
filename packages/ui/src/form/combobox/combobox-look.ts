import { cn } from '@velmora/core/look/cn';
import { BOX_CLASS_PLAIN, BOX_FOCUS_INSIDE_CLASS, BOX_TEXT_CLASS } from '@velmora/core/form/box-look';

export const ANCHOR_CLASS = cn(BOX_CLASS_PLAIN, BOX_FOCUS_INSIDE_CLASS, 'flex w-full items-stretch');

export const ANCHOR_IN_GROUP_CLASS = 'flex h-full w-full items-stretch';

export const OFF_CLASS = 'cursor-not-allowed opacity-60';

/** There is no padding here, because the text input has it, so that a press there focuses the input. */
export const INPUT_CLASS = cn(
  BOX_TEXT_CLASS,
  'min-w-0 bg-transparent outline-none disabled:cursor-not-allowed',
);

/** The focus ring is inside, because the button is at the edge of the field. */
export const ICON_BUTTON_CLASS =
  'inline-flex w-8.5 shrink-0 cursor-pointer items-center justify-center rounded-md text-sm text-muted transition-colors not-disabled:hover:text-ink focus-visible:ring-2 focus-visible:ring-primary focus-visible:outline-none focus-visible:ring-inset disabled:cursor-not-allowed';
