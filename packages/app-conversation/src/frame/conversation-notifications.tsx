import { LateWebPushNotices } from '@velmora/app-shared/conversation/web-push/late-web-push-notices';
import type { ConversationTab } from '@velmora/core/conversation/address/conversation-address';
import { useConversationChatStartup } from '@velmora/hooks/conversation/chat/conversation-chat-startup';
import {
  useConversationChat,
  useConversationChatStores,
} from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect } from 'react';
import { useConversationApp } from './conversation-app-context';

export interface ConversationNotificationsProps {
  /** True once the visit's first conversation was opened or not found. */
  ready: boolean;
  tab: ConversationTab;
}

/** Runs the notifications of new messages, and web push in clients that have it. */
export function ConversationNotifications({ ready, tab }: ConversationNotificationsProps) {
  const { messageAlerts, notifications } = useConversationChatStartup();
  const { permission, openAddress, webPush } = notifications;
  const stores = useConversationChatStores();
  const { localChatStore } = useConversationApp();
  const openConversationId = useConversationChat((state) => state.activeConversation?.id ?? null);
  const latestTab = useLatest(tab);

  // This does not wait until the first conversation is open, because the page itself shows no notifications of new
  // messages while this app is open.
  useEffect(() => {
    if (!localChatStore) return;
    permission.getState().sync();
    const alerts = messageAlerts(stores.parts, stores, latestTab.read, openAddress);
    alerts
      .start(localChatStore)
      .catch((error: unknown) => console.warn('[chat-app] the alerts did not start:', error));
    return alerts.dispose;
  }, [messageAlerts, permission, openAddress, stores, localChatStore, latestTab]);

  return (
    webPush && (
      <LateWebPushNotices
        webPush={webPush}
        permission={permission}
        ready={ready}
        openConversationId={openConversationId}
      />
    )
  );
}
