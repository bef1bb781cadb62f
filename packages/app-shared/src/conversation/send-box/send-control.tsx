import { cn } from '@velmora/core/look/cn';
import type { SendButton } from '@velmora/core/conversation/send-box/send-button';
import { Spinner } from '@velmora/ui/status/spinner';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import type { ReactNode } from 'react';
import { ConversationIcon } from '../conversation-icon';
import type { SubmitBox } from './use-box-send';

/** The style of a button beside 送出. Its colours come from the group. */
export const SEND_GROUP_BUTTON_CLASS =
  'inline-flex h-8 cursor-pointer items-center justify-center rounded-md transition-colors not-disabled:hover:bg-primary-hover disabled:pointer-events-none';
/** For the element around a button. It gets the presses while the button is disabled, for `keepFocusInText`. */
const AROUND_CLASS = 'inline-flex cursor-not-allowed';

export interface SendControlProps extends SendButton {
  canSend: boolean;
  /** Shows a spinner: a message is on its way, or what was typed waits until its chat has been found. */
  isBusy: boolean;
  onSend(): void;
  onStop?: () => void;
  /** Called after stopping. The stop button disappears, so the focus must be moved. */
  onStopped(): void;
  /** A control that is attached to the right of the send button. */
  menu?: (box: SubmitBox) => ReactNode;
  box: SubmitBox;
}

export function SendControl({
  tip,
  stops,
  workStop,
  canSend,
  isBusy,
  onSend,
  onStop,
  onStopped,
  menu,
  box,
}: SendControlProps) {
  if (workStop) {
    const { label, stopping, unavailable } = workStop;
    return (
      <DisabledTooltip content={unavailable || label} className={AROUND_CLASS}>
        <StopButton
          label={label}
          disabled={stopping || Boolean(unavailable)}
          onStop={() => {
            workStop.onStop();
            onStopped();
          }}
        />
      </DisabledTooltip>
    );
  }
  if (stops) {
    return (
      <DisabledTooltip content={tip} className={AROUND_CLASS}>
        <StopButton
          label={tip}
          onStop={() => {
            onStop?.();
            onStopped();
          }}
        />
      </DisabledTooltip>
    );
  }
  return (
    <div
      className={cn(
        'flex items-center rounded-md transition-colors',
        canSend ? 'bg-primary text-white' : 'bg-surface-press text-muted',
      )}
    >
      <DisabledTooltip content={tip} className={AROUND_CLASS}>
        <button
          type="button"
          aria-label={tip}
          disabled={!canSend}
          onClick={() => onSend()}
          className={cn(SEND_GROUP_BUTTON_CLASS, 'w-8', menu && 'rounded-r-none')}
        >
          {isBusy ? <Spinner size="4" tone="quiet" /> : <ConversationIcon name="send" />}
        </button>
      </DisabledTooltip>
      {menu && <span aria-hidden className={cn('h-4 w-px', canSend ? 'bg-white/40' : 'bg-edge')} />}
      {menu?.(box)}
    </div>
  );
}

export function StopButton({
  label,
  disabled = false,
  onStop,
}: {
  label: string;
  disabled?: boolean;
  onStop(): void;
}) {
  return (
    <button
      type="button"
      aria-label={label}
      disabled={disabled}
      onClick={() => onStop()}
      className="inline-flex size-8 cursor-pointer items-center justify-center rounded-md bg-danger text-white transition-colors not-disabled:hover:bg-red-700 disabled:pointer-events-none disabled:opacity-50 dark:not-disabled:hover:bg-red-600"
    >
      <ConversationIcon name="stop" />
    </button>
  );
}
