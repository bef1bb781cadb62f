import type { OfferedAgent } from '../../conversation/chat-config';
import type { Conversation } from '../../conversation/conversation';

type Agents = readonly OfferedAgent[];

export function agentOf(agents: Agents, agentId: string | null | undefined): OfferedAgent | null {
  return agents.find((agent) => agent.id === agentId) ?? null;
}

/** The id of the Default Agent, which replies when no Agent card is picked, and whose models the menu then offers. */
export function defaultAgentIdOf(agents: Agents): string | null {
  return agents.find((agent) => agent.isDefault)?.id ?? null;
}

/** The Agent that is picked when the person enters the chat. `remembered` is the last pick for a draft. */
export function agentOnEntry(
  offer: { agents: Agents },
  conversation: Pick<Conversation, 'custom_agent_id'> | null,
  remembered: string | null,
): string | null {
  if (conversation) return openConversationAgent(offer, conversation);
  return agentOf(offer.agents, remembered)?.id ?? defaultAgentIdOf(offer.agents);
}

/** The Agent that replies in an open conversation, also one that is no longer offered. */
export function openConversationAgent(
  { agents }: { agents: Agents },
  conversation: Pick<Conversation, 'custom_agent_id'>,
): string | null {
  return conversation.custom_agent_id || defaultAgentIdOf(agents);
}

/** The Default Agent has no card of its own. */
export function pickerCardsOf(agents: Agents): OfferedAgent[] {
  return agents.filter((agent) => !agent.isDefault);
}

export function pickedAgentOf(agents: Agents, selectedAgent: string | null): OfferedAgent | null {
  return agentOf(agents, selectedAgent) ?? agentOf(agents, defaultAgentIdOf(agents));
}

/** Pressing the picked card again cancels the pick. */
export function pressedPickOf(selected: string | null, pressed: string, offered: Agents): string | null {
  return pressed === selected ? defaultAgentIdOf(offered) : pressed;
}
