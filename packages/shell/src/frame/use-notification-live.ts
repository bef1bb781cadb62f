import { beginWhenReady } from '@velmora/core/async/begin-when-ready';
import { ALWAYS_ONLINE } from '@velmora/core/platform/always-online';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { watchBackOnline } from '@velmora/core/platform/watch-back-online';
import type { SocketHolder } from '@velmora/core/web/collab/collab-socket';
import { personalChannelName } from '@velmora/core/workspace/personal-channel-name';
import type { NotificationsState } from '@velmora/hooks/notification/notifications-store';
import { useEffect } from 'react';
import type { StoreApi } from 'zustand/vanilla';

/**
 * Reads the Bell's list at once and again at each notice. It opens the page's live connection. Notices that came while
 * the site was out of reach are told by nobody, so the list is read again once it is back.
 */
export function useNotificationLive(
  userId: string,
  socket: Pick<SocketHolder, 'ready'>,
  notifications: StoreApi<NotificationsState>,
  connectivity: Connectivity = ALWAYS_ONLINE,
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
  useEffect(
    () => watchBackOnline(connectivity, () => void notifications.getState().load()),
    [connectivity, notifications],
  );
}
