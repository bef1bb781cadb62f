/*
 * Draws an outlined button that shows a spinner while its step runs and a tooltip with the reason
 * when it is blocked.
 */
import { Button, type ButtonProps } from '@velmora/ui/button/button';
import { Spinner } from '@velmora/ui/status/spinner';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';

export interface StepButtonProps extends ButtonProps {
  isBusy: boolean;
  /** The reason why the button is disabled. */
  blockedBy: string | null;
}

/**
 * Callers must pass `disabled` themselves, as neither `isBusy` nor `blockedBy` sets it. The
 * remaining props are spread last, so a caller's `variant` replaces the outline.
 */
export function StepButton({ isBusy, blockedBy, children, ...button }: StepButtonProps) {
  return (
    <DisabledTooltip content={blockedBy}>
      <Button variant="outline" aria-busy={isBusy} {...button}>
        {isBusy && <Spinner size="3.5" tone="quiet" />}
        {children}
      </Button>
    </DisabledTooltip>
  );
}
