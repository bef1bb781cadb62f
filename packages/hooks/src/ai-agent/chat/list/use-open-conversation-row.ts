import { openConversationRow } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { Conversation } from '@velmora/core/conversation/conversation';

import { useAiChat } from '../ai-chat-context';
import { useAiConversationList } from '../visit/visit-store-hooks';

/** Selects a value of the open conversation's synced row, which also contains changes made on other devices. */
export function useOpenConversationRow<Value>(selector: (row: Conversation | null) => Value): Value {
  const open = useAiChat((state) => state.activeConversation);
  return useAiConversationList((state) => selector(openConversationRow(open, state.conversations)));
}
