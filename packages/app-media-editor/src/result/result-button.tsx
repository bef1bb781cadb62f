import { Icon } from '@velmora/ui/button/icon';
import { type MouseEvent, useRef } from 'react';

/**
 * The container of the buttons on a result. The element of the result needs the classes `group/result relative`. The
 * buttons are visible while the pointer is over it or one of them has the focus.
 */
export const RESULT_BUTTONS_CLASS =
  'absolute right-2 bottom-2 left-2 flex flex-wrap-reverse justify-end gap-1 opacity-0 transition-opacity group-hover/result:opacity-100 has-focus-visible:opacity-100 pointer-events-none *:pointer-events-auto';

export interface ResultButtonProps {
  label: string;
  icon: string;
  /** If true, a press moves the focus to the last button, because this one will be gone. */
  disappearsWhenDone?: boolean;
  /** If it returns a promise, further clicks are ignored until that has ended. */
  onClick(): unknown;
}

/** Its label is a tooltip, shown by the `TooltipBox` around the results. */
export function ResultButton({ label, icon, disappearsWhenDone = false, onClick }: ResultButtonProps) {
  const isRunning = useRef(false);
  const press = async ({ currentTarget, detail }: MouseEvent<HTMLElement>) => {
    // A double-click must not copy a theme or save a clip twice.
    if (isRunning.current || detail > 1) return;
    if (disappearsWhenDone)
      currentTarget.parentElement?.querySelector<HTMLElement>('button:last-child')?.focus();
    isRunning.current = true;
    try {
      await onClick();
    } finally {
      isRunning.current = false;
    }
  };
  return (
    <button
      type="button"
      aria-label={label}
      data-tip={label}
      onClick={(event) => void press(event)}
      className="flex size-7 cursor-pointer items-center justify-center rounded-full border border-edge bg-surface-2 text-sm text-ink transition-colors hover:bg-surface"
    >
      <Icon name={icon} />
    </button>
  );
}
