import type { OfferedAgent } from '../../conversation/chat-config';
import type { Conversation } from '../../conversation/conversation';

type Agents = readonly OfferedAgent[];
type OpenConversation = Pick<Conversation, 'custom_agent_id'> | null;

export function agentOf(agents: Agents, agentId: string | null | undefined): OfferedAgent | null {
  return agents.find((agent) => agent.id === agentId) ?? null;
}

/** The id of the Default Agent, which replies when no Agent card is picked, and whose models the menu then offers. */
export function noPickOf(agents: Agents): string | null {
  return agents.find((agent) => agent.isDefault)?.id ?? null;
}

export function agentOnEntry(
  offer: { agents: Agents },
  conversation: OpenConversation,
  remembered: string | null,
): string | null {
  return (
    openConversationAgent(offer, conversation) ??
    agentOf(offer.agents, remembered)?.id ??
    noPickOf(offer.agents)
  );
}

/**
 * The Agent of the open conversation, or the Default Agent if it names none. Null if no conversation is open, or if its
 * Agent is no longer offered. The pick is then left unchanged.
 */
export function openConversationAgent(
  { agents }: { agents: Agents },
  conversation: OpenConversation,
): string | null {
  if (!conversation) return null;
  const { custom_agent_id: named } = conversation;
  return named ? (agentOf(agents, named)?.id ?? null) : noPickOf(agents);
}

/** The Default Agent has no card of its own. */
export function pickerCardsOf(agents: Agents): OfferedAgent[] {
  return agents.filter((agent) => !agent.isDefault);
}

export function pickedAgentOf(agents: Agents, selectedAgent: string | null): OfferedAgent | null {
  return agentOf(agents, selectedAgent) ?? agentOf(agents, noPickOf(agents));
}

/** Pressing the picked card again cancels the pick. */
export function pressedPickOf(selected: string | null, pressed: string, offered: Agents): string | null {
  return pressed === selected ? noPickOf(offered) : pressed;
}
