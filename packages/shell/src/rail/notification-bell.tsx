import type { NotificationsState } from '@velmora/hooks/notification/notifications-store';
import { Icon } from '@velmora/ui/button/icon';
import { useStore } from 'zustand';
import type { StoreApi } from 'zustand/vanilla';

export interface NotificationBellProps {
  notifications: StoreApi<NotificationsState>;
  /** The rail is wide. */
  expanded: boolean;
  onOpen(): void;
}

export function NotificationBell({ notifications, expanded, onOpen }: NotificationBellProps) {
  const unread = useStore(notifications, (state) => state.unread);
  return (
    <button
      type="button"
      aria-label="通知"
      onClick={onOpen}
      className="flex h-10 items-center gap-3 px-4 text-muted hover:bg-surface-hover"
    >
      <Icon name="bell" className="text-base" />
      {expanded && '通知'}
      {unread > 0 && <span>{unread}</span>}
    </button>
  );
}
