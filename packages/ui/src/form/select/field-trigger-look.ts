import { cn } from '@velmora/core/look/cn';
import { BOX_CLASS, BOX_IN_GROUP_CLASS } from '@velmora/core/form/box-look';

const CONTENT_CLASS = 'flex min-w-0 cursor-pointer items-center gap-2 text-left select-none';

/** A button that looks like an input and shows a value. It keeps the focus colour while its popup is open. */
export const FIELD_TRIGGER_CLASS = cn(
  BOX_CLASS,
  CONTENT_CLASS,
  'data-[state=open]:border-primary data-[state=open]:outline-1 data-[state=open]:outline-offset-0 data-[state=open]:outline-primary',
);

/** The same style inside of an input group. The background shows which part has the focus. */
export const FIELD_TRIGGER_IN_GROUP_CLASS = cn(
  BOX_IN_GROUP_CLASS,
  CONTENT_CLASS,
  'w-full focus-visible:bg-surface-hover',
);
