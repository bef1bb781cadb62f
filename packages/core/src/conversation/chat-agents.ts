import { isFilledText } from '../text/is-filled-text';
import type { ChatModel } from './chat-config';
import type { Conversation } from './conversation';
import type { Message } from './message';

/** The name of an Agent that is not in the person's list. */
export const DEFAULT_AGENT_NAME = 'AI 助理';

export interface NamedAgent {
  id: string;
  name: string;
}

/** What is needed to name the senders of a message list. */
export interface SenderContext {
  /** An AI Conversation that has not been made yet. */
  isDraftAIConversation: boolean;
  /** The id of the Agent picked for such a draft. */
  selectedAgent?: string | null;
  activeConversation?: Conversation | null;
  agents: readonly NamedAgent[];
}

export function getAgentDisplayName(
  agentId: string | null | undefined,
  agents: readonly NamedAgent[],
): string {
  return agents.find((agent) => agent.id === agentId)?.name ?? DEFAULT_AGENT_NAME;
}

export function boundAgentId(context: Omit<SenderContext, 'agents'>): string | null {
  return (
    (context.isDraftAIConversation ? context.selectedAgent : context.activeConversation?.custom_agent_id) ??
    null
  );
}

export function agentsForConversation<Agent extends { allowsConversation?: boolean }>(
  agents: readonly Agent[],
): Agent[] {
  return agents.filter((agent) => agent.allowsConversation);
}

/** The model that an AI reply ran on. One that is no longer listed is named by its raw word. */
export function getMessageModel(
  message: Pick<Message, 'metadata'>,
  models: readonly ChatModel[],
): ChatModel | null {
  const value = message.metadata?.model;
  if (!isFilledText(value)) return null;
  return models.find((model) => model.value === value) ?? { value, label: value, lab: '' };
}
