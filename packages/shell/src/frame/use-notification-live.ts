import { beginWhenReady } from '@velmora/core/begin-when-ready';
import type { SocketHolder } from '@velmora/core/web/collab/collab-socket';
import { personalChannelName } from '@velmora/core/workspace/personal-channel-name';
import type { NotificationsState } from '@velmora/hooks/notification/notifications-store';
import { useEffect } from 'react';
import type { StoreApi } from 'zustand/vanilla';

/** Reads the Bell's list at once and again at each notice. It opens the page's live connection. */
export function useNotificationLive(
  userId: string,
  socket: Pick<SocketHolder, 'ready'>,
  notifications: StoreApi<NotificationsState>,
): void {
  useEffect(() => {
    const load = () => void notifications.getState().load();
    const channel = personalChannelName(userId);
    load();
    return beginWhenReady(
      socket.ready(),
      (opened) => {
        opened.join(channel).notification(load);
        return () => opened.leave(channel);
      },
      // Without a live connection the list stays as it was read.
      () => {},
    );
  }, [userId, socket, notifications]);
}
