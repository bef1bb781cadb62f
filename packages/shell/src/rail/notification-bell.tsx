/*
 * Draws the bell as one button of the rail, with its label and badge following the unread number
 * in the shared store. The badge sits on the icon while the rail is collapsed and at the end of
 * the row while it is expanded. A click only calls the handler it was given, so opening the panel
 * is up to the parent.
 */
import { cn } from '@velmora/core/look/cn';
import { BELL_NAME, bellCount, bellLabel } from '@velmora/core/web/notification/bell-words';
import type { NotificationsState } from '@velmora/hooks/notification/notifications-store';
import { Icon } from '@velmora/ui/button/icon';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useStore } from 'zustand';
import type { StoreApi } from 'zustand/vanilla';
import {
  RAIL_ICON_CLASS,
  RAIL_ROW_CLASS,
  RAIL_ROW_IDLE_CLASS,
  RAIL_TOOLTIP,
  railLabelClass,
} from './rail-look';

const COUNT_CLASS =
  'flex items-center justify-center rounded-full bg-danger font-medium whitespace-nowrap text-white';

export interface NotificationBellProps {
  notifications: StoreApi<NotificationsState>;
  /** Whether the rail is expanded. */
  expanded: boolean;
  onOpen(): void;
}

/** The row of the rail with the number of unread notifications. */
export function NotificationBell({ notifications, expanded, onOpen }: NotificationBellProps) {
  // Selecting just the number means that new rows with the same unread number do not render the
  // bell again.
  const unread = useStore(notifications, (state) => state.unread);
  // False at zero, so neither badge is drawn. A plain zero would be rendered by React as the text
  // "0".
  const count = unread > 0 && bellCount(unread);
  return (
    <Tooltip content={expanded ? null : BELL_NAME} options={RAIL_TOOLTIP}>
      <button
        type="button"
        aria-label={bellLabel(unread)}
        className={cn(RAIL_ROW_CLASS, RAIL_ROW_IDLE_CLASS)}
        onClick={onOpen}
      >
        <span className="relative inline-flex">
          <Icon name="bell" className={RAIL_ICON_CLASS} />
          {!expanded && count && (
            <span className={cn(COUNT_CLASS, 'absolute -top-2 -right-2 size-4 text-[.625rem]')}>{count}</span>
          )}
        </span>
        <span aria-hidden={!expanded} className={railLabelClass(expanded)}>
          {BELL_NAME}
        </span>
        {expanded && count && (
          <span className={cn(COUNT_CLASS, 'ml-auto h-5 min-w-5 px-1.5 text-xs')}>{count}</span>
        )}
      </button>
    </Tooltip>
  );
}
