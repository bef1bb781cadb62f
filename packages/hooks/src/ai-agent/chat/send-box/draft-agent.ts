import { agentOf, noPickOf, pressedPickOf } from '@velmora/core/ai-agent/send-box/agent-pick';
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import type { AiChatStore } from '../store/ai-chat-state';

/** A press on a card of the Agent Picker. The pick is remembered for the next draft. */
export function pickDraftAgent(chat: AiChatStore, agentId: string, offered: readonly OfferedAgent[]): void {
  const { selectedAgent, choosePickerAgent } = chat.getState();
  choosePickerAgent(pressedPickOf(selectedAgent, agentId, offered));
}

/** In a draft, an Agent that is no longer offered gives way to the Default Agent. */
export function keepOfferedPick(chat: AiChatStore, offered: readonly OfferedAgent[]): void {
  const { selectedAgent, pickAgent, activeConversation } = chat.getState();
  if (!activeConversation && !agentOf(offered, selectedAgent)) pickAgent(noPickOf(offered));
}
