import type { OfferedAgent } from '../../conversation/chat-config';
import type { Conversation } from '../../conversation/conversation';

type Agents = readonly OfferedAgent[];
type OpenConversation = Pick<Conversation, 'custom_agent_id'> | null;

export function agentOf(agents: Agents, agentId: string | null | undefined): OfferedAgent | null {
  return agents.find((agent) => agent.id === agentId) ?? null;
}

/** Without a picked card the Default Agent answers. Its id is then the pick, so that the menu offers its models. */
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

/** Null when the conversation has no Agent, or one that is no longer offered. The pick then stays as it is. */
export function openConversationAgent(
  offer: { agents: Agents },
  conversation: OpenConversation,
): string | null {
  return agentOf(offer.agents, conversation?.custom_agent_id)?.id ?? null;
}

/** The Default Agent has no card of its own. */
export function pickerCardsOf(agents: Agents): OfferedAgent[] {
  return agents.filter((agent) => !agent.isDefault);
}

export function pickedAgentOf(agents: Agents, selectedAgent: string | null): OfferedAgent | null {
  return agentOf(agents, selectedAgent) ?? agentOf(agents, noPickOf(agents));
}

/** Pressing the picked card again takes the pick back. */
export function pressedPickOf(selected: string | null, pressed: string, offered: Agents): string | null {
  return pressed === selected ? noPickOf(offered) : pressed;
}
