import { keepFocus } from '@velmora/app-shared/editor/keep-focus';
import type { IconName } from '@velmora/core/look/icons';
import { Button, type ButtonProps } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';

export interface BarButtonProps extends ButtonProps {
  icon: IconName;
  tooltip: string;
}

/** In a narrow toolbar only the icon is shown, so that there is room for the page's path. */
export function BarButton({ icon, tooltip, children, ...button }: BarButtonProps) {
  return (
    <DisabledTooltip content={tooltip}>
      <Button
        {...button}
        onMouseDown={keepFocus}
        variant="quiet"
        size="toolbar"
        className="px-2 @max-xl:w-7 @max-xl:px-0"
      >
        <Icon name={icon} className="text-base" />
        <span className="@max-xl:sr-only">{children}</span>
      </Button>
    </DisabledTooltip>
  );
}
