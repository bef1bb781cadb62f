import { AiChatArea } from '@velmora/app-shared/ai-agent/conversation/ai-chat-area';
import { AwaitingConnection } from '@velmora/app-shared/ai-agent/conversation/awaiting-connection';
import { ChatAreaNote } from '@velmora/app-shared/ai-agent/conversation/chat-area-note';
import { NO_CODING_CONVERSATION_WORDS } from '@velmora/core/coding/coding-words';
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

  if (isAwaiting) return <AwaitingConnection onOpenMobileSidebar={onOpenMobileSidebar} />;
  if (draft.draftFolder)
    return <CodingDraft folder={draft.draftFolder} entry={entry} onOpenMobileSidebar={onOpenMobileSidebar} />;
  if (draft.draftFolderId !== null || !isOpen)
    return <ChatAreaNote words={NO_CODING_CONVERSATION_WORDS} onOpenMobileSidebar={onOpenMobileSidebar} />;

  return (
    <AiChatArea
      variant="coding"
      entry={entry}
      onOpenMobileSidebar={onOpenMobileSidebar}
      yieldsToPanel={sidePanel.open}
      sidePanel={sidePanel}
    />
  );
}
