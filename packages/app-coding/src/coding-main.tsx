/*
 * Decides what fills the main area of the coding app. An awaited connection comes first, then a
 * note when there is nothing to chat in, and otherwise the chat, wrapped in the draft. Connection
 * and conversation state come from the chat store, while the draft and the side panel are handed
 * in by the parent.
 */
import { AiChatArea } from '@velmora/app-shared/ai-agent/conversation/ai-chat-area';
import { AwaitingConnection } from '@velmora/app-shared/ai-agent/conversation/awaiting-connection';
import { ChatAreaNote } from '@velmora/app-shared/ai-agent/conversation/chat-area-note';
import { ENVIRONMENT_CLONE_WORDS } from '@velmora/core/ai-agent/environments/environment-words';
import {
  NO_CODING_CONVERSATION_WORDS,
  OPENING_CODING_CONVERSATION_WORDS,
} from '@velmora/core/coding/coding-words';
import { useAiChat } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import type { AiChatEntry } from '@velmora/hooks/ai-agent/chat/entry/ai-chat-entry';
import { CodingDraft } from './coding-draft';
import type { AddressedDraft } from './use-coding-draft';

export interface CodingMainProps {
  draft: AddressedDraft;
  entry: AiChatEntry;
  onOpenMobileSidebar(): void;
  sidePanel: { open: boolean; onToggle(): void };
}

export function CodingMain({ draft, entry, onOpenMobileSidebar, sidePanel }: CodingMainProps) {
  const isAwaiting = useAiChat((state) => state.awaitingConnection !== null);
  const isOpen = useAiChat((state) => state.activeConversation !== null);
  const isOpening = useAiChat((state) => state.lookedFor !== null);

  if (isAwaiting) return <AwaitingConnection onOpenMobileSidebar={onOpenMobileSidebar} />;
  const environment = draft.draftEnvironment;
  // A draft that names an Environment which cannot be found ends here even if a conversation is
  // open. With no Environment named, an open conversation is enough to reach the chat.
  if (!environment && (draft.draftEnvironmentId !== null || !isOpen)) {
    const words = isOpening ? OPENING_CODING_CONVERSATION_WORDS : NO_CODING_CONVERSATION_WORDS;
    return <ChatAreaNote words={words} onOpenMobileSidebar={onOpenMobileSidebar} />;
  }

  // Sending is held back only while the clone state is 'cloning'. The side panel is passed on only
  // without a draft Environment.
  return (
    <CodingDraft environment={environment}>
      <AiChatArea
        variant="coding"
        entry={entry}
        onOpenMobileSidebar={onOpenMobileSidebar}
        sendBlockedBy={environment?.clone_state === 'cloning' ? ENVIRONMENT_CLONE_WORDS.cloning : null}
        {...(!environment && { yieldsToPanel: sidePanel.open, sidePanel })}
      />
    </CodingDraft>
  );
}
