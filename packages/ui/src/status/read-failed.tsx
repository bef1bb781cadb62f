import { cn } from '@velmora/core/look/cn';
import { failureOfRead, type Read } from '@velmora/core/async/read';
import { useAgainWhenOnline } from '@velmora/hooks/shared/use-again-when-online';
import { Button } from '../button/button';
import { StatusText, type StatusTextProps } from '../form/status-text';
import { DisabledTooltip } from '../tooltip/disabled-tooltip';

export interface ReadFailedProps extends Pick<StatusTextProps, 'size' | 'className'> {
  read: Read<unknown>;
  againWords?: string | undefined;
  /** The reason why reading cannot be repeated now, or null. */
  blockedBy?: string | null | undefined;
  /** True if another message already tells screen readers. */
  isSaidElsewhere?: boolean;
  'data-test'?: string | undefined;
}

/**
 * Says that something could not be read, with a button to read it again. That also happens by itself once the connection
 * is back. If there is older data, this message is above it. After a successful read, nothing is shown.
 */
export function ReadFailed({
  read,
  againWords = '再試一次',
  blockedBy,
  isSaidElsewhere = false,
  size,
  className,
  ...rest
}: ReadFailedProps) {
  const failure = failureOfRead(read);
  useAgainWhenOnline(failure?.again);
  if (!failure) return null;
  const { words, again } = failure;
  return (
    <div {...rest} className={cn('flex flex-wrap items-center gap-x-3 gap-y-2', className)}>
      <StatusText tone="error" size={size} role={isSaidElsewhere ? undefined : 'alert'}>
        {words}
      </StatusText>
      {again && (
        <DisabledTooltip content={blockedBy}>
          <Button variant="outline" size="toolbar" disabled={!!blockedBy} onClick={() => again()}>
            {againWords}
          </Button>
        </DisabledTooltip>
      )}
    </div>
  );
}
