/*
 * Marks the open conversation as read when the person returns, and shows the web push notices
 * where web push is available. Both wait until the entry lookup has ended.
 */
import { useAiChat } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import type { AiChatEntry } from '@velmora/hooks/ai-agent/chat/entry/ai-chat-entry';
import { useAiAgentChatStartup } from '@velmora/hooks/ai-agent/chat/page/ai-agent-chat-startup';
import { useMarkReadOnReturn } from '../conversation/start/use-mark-read-on-return';
import { LateWebPushNotices } from '../conversation/web-push/late-web-push-notices';

/** This is a separate component, so that opening another conversation does not render the whole frame again. */
export function AiNotifications({ entry }: { entry: AiChatEntry }) {
  const { webPush, permission } = useAiAgentChatStartup().notifications;
  // Selecting just the id means that other changes to the conversation don't render this component
  // again.
  const openId = useAiChat((state) => state.activeConversation?.id ?? null);
  const markRead = useAiChat((state) => state.markOpenConversationRead);
  const ready = entry !== null;
  useMarkReadOnReturn(ready, markRead);

  // Without `webPush` nothing is rendered, but the hook above still runs.
  return (
    webPush && (
      <LateWebPushNotices
        webPush={webPush}
        permission={permission}
        ready={ready}
        openConversationId={openId}
      />
    )
  );
}
