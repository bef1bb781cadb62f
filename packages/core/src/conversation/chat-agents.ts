import { isFilledText } from '../text/is-filled-text';
import type { ChatModel } from './chat-config';
import type { Conversation } from './conversation';
import type { Message } from './message';

/** The name of the Default Agent, which replies in a chat without an Agent's id. */
export const DEFAULT_AGENT_NAME = 'AI 助理';
/** The name of an Agent that was deleted, or that the person cannot see. */
const UNKNOWN_AGENT_NAME = 'AI Agent';

export interface NamedAgent {
  id: string;
  name: string;
}

/** The data for naming the senders of messages. */
export interface SenderContext {
  /** True in an AI conversation that has not been created yet. */
  isDraftAIConversation: boolean;
  /** The id of the Agent that is picked for the new conversation. */
  selectedAgent?: string | null;
  activeConversation?: Conversation | null;
  agents: readonly NamedAgent[];
}

export function getAgentDisplayName(
  agentId: string | null | undefined,
  agents: readonly NamedAgent[],
): string {
  if (!agentId) return DEFAULT_AGENT_NAME;
  return agents.find((agent) => agent.id === agentId)?.name ?? UNKNOWN_AGENT_NAME;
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

/** The model that wrote an AI reply. A model that is no longer offered is shown by its raw value. */
export function getMessageModel(
  message: Pick<Message, 'metadata'>,
  models: readonly ChatModel[],
): ChatModel | null {
  const value = message.metadata?.model;
  if (!isFilledText(value)) return null;
  return models.find((model) => model.value === value) ?? { value, label: value, lab: '' };
}
