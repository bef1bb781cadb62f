import { cn } from '@velmora/core/cn';
import { BOX_CLASS } from '@velmora/core/form/box-look';

/** A form box that is a button: it shows a value, and keeps the focus colour while what it opens is open. */
export const FIELD_TRIGGER_CLASS = cn(
  BOX_CLASS,
  'flex min-w-0 cursor-pointer items-center gap-2 text-left select-none data-[state=open]:border-primary data-[state=open]:outline-1 data-[state=open]:outline-offset-0 data-[state=open]:outline-primary',
);
