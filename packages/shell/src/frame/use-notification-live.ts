import { beginWhenReady } from '@velmora/core/async/begin-when-ready';
import { ALWAYS_ONLINE } from '@velmora/core/platform/always-online';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { watchBackOnline } from '@velmora/core/platform/watch-back-online';
import { SUBSCRIBED_EVENT, type SocketHolder } from '@velmora/core/web/collab/collab-socket';
import { personalChannelName } from '@velmora/core/workspace/personal-channel-name';
import type { NotificationsState } from '@velmora/hooks/notification/notifications-store';
import { useEffect } from 'react';
import type { StoreApi } from 'zustand/vanilla';

/**
 * Reads the list of notifications at once, and again with each new one. Opens the page's live connection. Nothing reports
 * the notifications that arrived while the site or the live connection alone was gone, so the list is also read again when
 * either is back.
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
        opened.join(channel).listen(SUBSCRIBED_EVENT, load).notification(load);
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
