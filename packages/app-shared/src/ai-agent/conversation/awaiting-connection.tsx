import { CONVERSATION_NOT_READ } from '@velmora/core/conversation/conversation-not-found';
import { NEEDS_CONNECTION_TO_VIEW_WORDS } from '@velmora/core/platform/offline-words';
import { useAiChat } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { ChatAreaNote } from './chat-area-note';

/** Shown in place of the chat area while the conversation in the address is not on the device and cannot be read. */
export function AwaitingConnection({ onOpenMobileSidebar }: { onOpenMobileSidebar(): void }) {
  const online = useAiChat((state) => state.online);
  return (
    <ChatAreaNote
      testId="awaiting-connection"
      words={online ? CONVERSATION_NOT_READ : NEEDS_CONNECTION_TO_VIEW_WORDS}
      onOpenMobileSidebar={onOpenMobileSidebar}
    />
  );
}
