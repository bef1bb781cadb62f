import type { NotificationsState } from '@velmora/hooks/notification/notifications-store';
import { Button } from '@velmora/ui/button/button';
import { useStore } from 'zustand';
import type { StoreApi } from 'zustand/vanilla';

export interface NotificationPanelProps {
  open: boolean;
  onClose(): void;
  notifications: StoreApi<NotificationsState>;
  /** False when the app on screen kept the person where they are. */
  navigate(to: string): Promise<boolean>;
  /** Opens an address outside the program. */
  openOutside(address: string): Promise<boolean>;
}

export function NotificationPanel({ open, onClose, notifications }: NotificationPanelProps) {
  const rows = useStore(notifications, (state) => state.rows);
  if (!open) return null;
  return (
    <section aria-label="通知" className="w-80 shrink-0 border-l border-line bg-surface-2 p-4">
      <Button variant="quiet" onClick={onClose}>
        關閉
      </Button>
      <ul>
        {rows.map(({ id, title }) => (
          <li key={id}>{title}</li>
        ))}
      </ul>
    </section>
  );
}
