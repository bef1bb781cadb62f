import { agentOf, defaultAgentIdOf, pressedPickOf } from '@velmora/core/ai-agent/send-box/agent-pick';
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import type { AiChatStore } from '../store/ai-chat-state';

/** Called when the person picks an Agent. The pick is remembered for the next draft. */
export function pickDraftAgent(chat: AiChatStore, agentId: string, offered: readonly OfferedAgent[]): void {
  const { selectedAgent, choosePickerAgent } = chat.getState();
  choosePickerAgent(pressedPickOf(selectedAgent, agentId, offered));
}

/** If the Agent of a draft is no longer offered, selects the Default Agent. */
export function keepOfferedPick(chat: AiChatStore, offered: readonly OfferedAgent[]): void {
  const { selectedAgent, pickAgent, activeConversation } = chat.getState();
  if (!activeConversation && !agentOf(offered, selectedAgent)) pickAgent(defaultAgentIdOf(offered));
}
