/*
 * Keeps the service worker informed of the open conversation, and offers notifications once the
 * chat is ready. The worker is told at each change and can also ask, while leaving the app tells
 * it null. The offer is a component of its own, so its registration starts only when `ready`
 * becomes true. Its dialog depends on the shared permission store and on whether the person has
 * closed it.
 */
import type { NotificationPermissionState } from '@velmora/core/web/notification/notification-permission-store';
import {
  answerActiveConversationQueries,
  tellActiveConversation,
  type ServiceWorkerMessages,
} from '@velmora/core/web/push/active-conversation';
import { pageServiceWorker } from '@velmora/core/web/push/page-web-push';
import { enableNotifications, type WebPush } from '@velmora/core/web/push/web-push';
import { useEffect, useState } from 'react';
import { useStore, type StoreApi } from 'zustand';
import { NotificationPermissionModal } from './notification-permission-modal';

export interface WebPushNoticesProps {
  webPush: WebPush;
  permission: StoreApi<NotificationPermissionState>;
  /** True once the chat has opened. */
  ready: boolean;
  openConversationId: string | null;
  serviceWorker?: ServiceWorkerMessages | null;
}

/** The web push notices of a chat app. Only clients with web push render it. */
export function WebPushNotices({
  webPush,
  permission,
  ready,
  openConversationId,
  serviceWorker = pageServiceWorker(),
}: WebPushNoticesProps) {
  useEffect(() => {
    tellActiveConversation(serviceWorker, openConversationId);
    // The returned function is the effect's cleanup. Each change thus replaces the listener, and
    // an answer never names an earlier conversation.
    return answerActiveConversationQueries(serviceWorker, () => openConversationId);
  }, [serviceWorker, openConversationId]);
  // After the person has left the app, push notifications of the conversation must be shown again.
  useEffect(() => () => tellActiveConversation(serviceWorker, null), [serviceWorker]);

  return ready && <NotificationOffer webPush={webPush} permission={permission} />;
}

function NotificationOffer({ webPush, permission }: Pick<WebPushNoticesProps, 'webPush' | 'permission'>) {
  // Read once, on mounting. A person who had already allowed notifications is not asked during
  // this mount, even if the permission changes later.
  const [offered, setOffered] = useState(() => webPush.permissionNow() !== 'granted');
  const permissionState = useStore(permission, (state) => state.permissionState);

  useEffect(() => {
    // Brings the store up to date with the browser, whose permission may have changed since the
    // store was created.
    permission.getState().sync();
    void webPush.initializePush();
  }, [webPush, permission]);

  // Either is enough to hide the dialog: closing it lasts until the next mount, and a granted
  // permission hides it through the store without a click on close.
  if (!offered || permissionState === 'granted') return null;
  return (
    <NotificationPermissionModal
      permissionState={permissionState}
      onClose={() => setOffered(false)}
      onRequestPermission={() =>
        void enableNotifications({ permission, register: () => webPush.initializePush() })
      }
    />
  );
}
