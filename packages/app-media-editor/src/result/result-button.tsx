import { Icon } from '@velmora/ui/button/icon';
import type { MouseEvent } from 'react';

/**
 * The box of the buttons over a made picture or clip. The element of the result wears `group/result relative`: the
 * buttons show while the pointer is in it, or the keyboard on one of them.
 */
export const RESULT_BUTTONS_CLASS =
  'absolute right-2 bottom-2 left-2 flex flex-wrap-reverse justify-end gap-1 opacity-0 transition-opacity group-hover/result:opacity-100 has-focus-visible:opacity-100 pointer-events-none *:pointer-events-auto';

export interface ResultButtonProps {
  label: string;
  icon: string;
  /** The button vanishes once its work is done, so a press moves the focus to the last button. */
  isPassing?: boolean;
  onClick(): void;
}

/** Its words show in the Tooltip Box around the results. */
export function ResultButton({ label, icon, isPassing = false, onClick }: ResultButtonProps) {
  const press = ({ currentTarget }: MouseEvent<HTMLElement>) => {
    if (isPassing) currentTarget.parentElement?.querySelector<HTMLElement>('button:last-child')?.focus();
    onClick();
  };
  return (
    <button
      type="button"
      aria-label={label}
      data-tip={label}
      onClick={press}
      className="flex size-7 cursor-pointer items-center justify-center rounded-full border border-edge bg-surface-2 text-sm text-ink transition-colors hover:bg-surface"
    >
      <Icon name={icon} />
    </button>
  );
}
