import { cn } from '@velmora/core/look/cn';
import type { TipSettings } from '@velmora/core/web/tooltip/floating-tip';
import { Icon } from '@velmora/ui/button/icon';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';

/** The bar is at the window's upper edge, so there is no space for a tooltip above it. */
export const TOOLTIP_OPTIONS: TipSettings = { placement: 'bottom' };

/** The same look as the rail's buttons. */
export const STEP_BUTTON_CLASS =
  'size-7 rounded-md text-base not-disabled:cursor-pointer not-disabled:hover:bg-surface-hover not-disabled:hover:text-ink disabled:opacity-40';

export interface TitleBarButtonProps {
  /** Used as its accessible name and its tooltip. */
  words: string;
  icon: string;
  look: string;
  disabled?: boolean;
  expanded?: boolean;
  testId?: string;
  onPress(): void;
}

export function TitleBarButton({
  words,
  icon,
  look,
  disabled = false,
  expanded,
  testId,
  onPress,
}: TitleBarButtonProps) {
  return (
    <Tooltip content={words} options={TOOLTIP_OPTIONS}>
      <button
        type="button"
        data-test={testId}
        aria-expanded={expanded}
        disabled={disabled}
        onClick={onPress}
        className={cn(
          'inline-flex shrink-0 items-center justify-center transition-colors -outline-offset-2',
          look,
        )}
      >
        <Icon name={icon} />
      </button>
    </Tooltip>
  );
}
