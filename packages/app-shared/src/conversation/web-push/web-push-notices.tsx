import type { NotificationPermissionState } from '@velmora/core/web/notification/notification-permission-store';
import {
  answerActiveConversationQueries,
  tellActiveConversation,
  type ServiceWorkerLine,
} from '@velmora/core/web/push/active-conversation';
import { pageServiceWorker } from '@velmora/core/web/push/page-web-push';
import { enableNotifications, type WebPush } from '@velmora/core/web/push/web-push';
import { useEffect, useState } from 'react';
import { useStore, type StoreApi } from 'zustand';
import { NotificationPermissionModal } from './notification-permission-modal';

export interface WebPushNoticesProps {
  webPush: WebPush;
  permission: StoreApi<NotificationPermissionState>;
  /** The chat has opened. */
  ready: boolean;
  openConversationId: string | null;
  serviceWorker?: ServiceWorkerLine | null;
}

/** A chat app's part in web push. Only a client that has web push draws it. */
export function WebPushNotices({
  webPush,
  permission,
  ready,
  openConversationId,
  serviceWorker = pageServiceWorker(),
}: WebPushNoticesProps) {
  useEffect(() => {
    tellActiveConversation(serviceWorker, openConversationId);
    return answerActiveConversationQueries(serviceWorker, () => openConversationId);
  }, [serviceWorker, openConversationId]);
  // Once the person has left the app, the conversation's pushes must show again.
  useEffect(() => () => tellActiveConversation(serviceWorker, null), [serviceWorker]);

  return ready && <NotificationOffer webPush={webPush} permission={permission} />;
}

function NotificationOffer({ webPush, permission }: Pick<WebPushNoticesProps, 'webPush' | 'permission'>) {
  const [offered, setOffered] = useState(() => webPush.permissionNow() !== 'granted');
  const permissionState = useStore(permission, (state) => state.permissionState);

  useEffect(() => {
    permission.getState().sync();
    void webPush.initializePush();
  }, [webPush, permission]);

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
