import type { ComponentProps } from 'react';
import { ConversationIcon } from '../conversation-icon';

/** The indent and the vertical line beside unfolded content. */
export const FOLD_RULE_CLASS = 'mb-1 ml-1.5 border-l border-line pl-3';

export interface FoldButtonProps extends Pick<ComponentProps<'button'>, 'aria-label' | 'children'> {
  open: boolean;
  onToggle: (open: boolean) => void;
}

/** The button that unfolds a tool call, a piece of thinking or a group of them. */
export function FoldButton({ open, onToggle, children, ...rest }: FoldButtonProps) {
  return (
    <button
      {...rest}
      type="button"
      aria-expanded={open}
      // The message list looks for this attribute: it stops following its end when such a button is pressed, so that
      // the line stays under the pointer.
      data-fold
      className="flex h-6 max-w-full cursor-pointer items-center gap-1.5 rounded-sm text-sm whitespace-nowrap text-muted transition-colors hover:text-ink"
      onClick={() => onToggle(!open)}
    >
      <ConversationIcon
        name="chevron-right"
        size="3"
        className={open ? 'rotate-90 transition-transform' : 'transition-transform'}
      />
      {children}
    </button>
  );
}
