/*
 * Connects the picker to the chat store. The store's `selectedAgent` goes in, a pressed card is
 * handed to `pickDraftAgent` inside `openToWrite`, and a pressed starter prompt goes straight to a
 * store action.
 */
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import { useAiChat, useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { pickDraftAgent } from '@velmora/hooks/ai-agent/chat/send-box/draft-agent';
import { CHAT, openToWrite } from '@velmora/hooks/shared/open-to-write';
import { AgentPicker } from './agent-picker';

/** The Agent Picker of a new conversation. It is shown in place of the message list. */
export function DraftAgentPicker({ offered, coding }: { offered: readonly OfferedAgent[]; coding: boolean }) {
  const { chat } = useAiChatStores();
  // The only value subscribed to here, so a new pick redraws the cards. The actions are reached
  // through `chat` without a subscription.
  const selectedAgent = useAiChat((state) => state.selectedAgent);
  return (
    <div className="min-h-0 flex-1 overflow-y-auto">
      <AgentPicker
        agents={offered}
        selectedAgent={selectedAgent}
        coding={coding}
        onPick={(agentId) => openToWrite(() => pickDraftAgent(chat, agentId, offered), CHAT)}
        onPickStarterPrompt={chat.getState().pickStarterPrompt}
      />
    </div>
  );
}
