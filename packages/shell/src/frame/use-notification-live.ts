import { beginWhenReady } from '@velmora/core/async/begin-when-ready';
import { ALWAYS_ONLINE } from '@velmora/core/platform/always-online';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { watchBackOnline } from '@velmora/core/platform/watch-back-online';
import { SUBSCRIBED_EVENT, type SocketHolder } from '@velmora/core/web/collab/collab-socket';
import { isAboutWork, personalChannelName } from '@velmora/core/workspace/personal-channel';
import type { NotificationsState } from '@velmora/hooks/notification/notifications-store';
import { useEffect } from 'react';
import type { StoreApi } from 'zustand/vanilla';

/**
 * Opens the page's live connection, again at once when the site is back, and reads the list of notifications now and
 * whenever a new one is reported.
 * Notifications that arrived while the site or only the live connection was unavailable are not reported. So the list
 * is also read again when either is available again.
 */
export function useNotificationLive(
  userId: string,
  socket: Pick<SocketHolder, 'ready' | 'current'>,
  notifications: StoreApi<NotificationsState>,
  connectivity: Connectivity = ALWAYS_ONLINE,
): void {
  useEffect(() => {
    const load = () => void notifications.getState().load();
    const channel = personalChannelName(userId);
    const onEvent = (body: unknown) => isAboutWork(body) || load();
    load();
    return beginWhenReady(
      socket.ready(),
      (opened) => {
        opened.join(channel).listen(SUBSCRIBED_EVENT, load).listenToAll(onEvent);
        return () => opened.leave(channel);
      },
      // Without a live connection, the list is only read again when the site can be reached again.
      () => {},
    );
  }, [userId, socket, notifications]);
  useEffect(
    () =>
      watchBackOnline(connectivity, () => {
        socket.current()?.resume();
        void notifications.getState().load();
      }),
    [connectivity, socket, notifications],
  );
}
