import { useStore } from 'zustand';
import type { NotificationPanelProps } from '../rail/notification-panel';
import type { ToastHostProps } from './toast-host';
import { useLatePart } from './use-late-part';

const loadToastHost = () => import('./toast-host');
const loadNotificationPanel = () => import('../rail/notification-panel');

export function LateToastHost({ store }: ToastHostProps) {
  const hasMessages = useStore(store, ({ messages }) => messages.length > 0);
  const part = useLatePart(loadToastHost, hasMessages);
  return part && <part.ToastHost store={store} />;
}

export function LateNotificationPanel(props: NotificationPanelProps) {
  const part = useLatePart(loadNotificationPanel, props.open);
  return part && <part.NotificationPanel {...props} />;
}
