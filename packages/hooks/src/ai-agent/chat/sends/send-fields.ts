import {
  DRAFT_CONVERSATION_ID,
  isTaskConversation,
} from '@velmora/core/ai-agent/conversation/ai-conversation';
import {
  type EnvironmentPick,
  pickedOrDefaultEnvironment,
} from '@velmora/core/ai-agent/environments/default-environment';
import { defaultAgentIdOf } from '@velmora/core/ai-agent/send-box/agent-pick';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { ChatSend } from '@velmora/core/conversation/send-box/chat-send';
import type { AiChatParts } from '../ai-chat-parts';
import type { SentDraft } from '../store/conversation-slice';
import type { AiEnvironmentSlice } from '../store/environment-slice';

export type WrittenMessage = Pick<ChatSend, 'content' | 'assets' | 'clientId'>;

/** What is picked in the send box. Empty picks are not sent. */
export interface SendBoxPicks {
  model?: string | null;
  thinkingLevel?: string | null;
}

/** A draft as it was when its first message was sent. The person may have left it since. */
export interface DraftAtPress {
  /** The id under which its messages are shown. */
  id: string;
  state: SentDraft & Pick<AiEnvironmentSlice, 'pickedEnvironments'>;
}

/** The Environment and the browser computer for a task. */
export interface TaskPlaces {
  environment: EnvironmentPick | null;
  computerId: string | null;
}

export function askFields(parts: AiChatParts, { model, thinkingLevel }: SendBoxPicks) {
  return { model: model || null, thinking_level: thinkingLevel || null, time_zone: timeZoneOf(parts) };
}

/**
 * The id of the Agent that the first message of a draft names. Null for the Default Agent, which replies if none is
 * named.
 */
export const agentIdToSend = ({ modelOffer }: AiChatParts, agentId?: string | null): string | null =>
  agentId && agentId !== defaultAgentIdOf(modelOffer().agents) ? agentId : null;

export function timeZoneOf({ currentTimeZone }: AiChatParts): string | null {
  return currentTimeZone?.zone() || null;
}

export const NO_PLACES: TaskPlaces = { environment: null, computerId: null };

/** What cannot be determined is left out, and the message is sent without it. */
export async function taskPlacesOf(
  parts: AiChatParts,
  picked: EnvironmentPick | null | undefined,
): Promise<TaskPlaces> {
  const [environment, computerId] = await Promise.all([
    pickedOrDefaultEnvironment(parts, picked),
    thisComputerIdOf(parts),
  ]);
  return { environment, computerId };
}

export async function thisComputerIdOf({ thisComputer }: AiChatParts): Promise<string | null> {
  return (await thisComputer?.id().catch(() => null)) ?? null;
}

/** Keeps the Environment of a conversation that has become a task. The row only contains it after the next sync. */
export function rememberStartedTask(
  { rememberTaskEnvironment }: Pick<AiEnvironmentSlice, 'rememberTaskEnvironment'>,
  conversation: Conversation | null,
  environment: EnvironmentPick | null,
): void {
  if (environment && conversation && isTaskConversation(conversation))
    rememberTaskEnvironment(conversation.id, { environment, savedAt: conversation.updated_at });
}

/** Moves the Environment that was picked for the draft to the task that was started from it. */
export function moveDraftEnvironment(
  state: AiEnvironmentSlice & Pick<SentDraft, 'draftsBegun'>,
  conversation: Conversation,
  used: EnvironmentPick | null,
  sent: Pick<SentDraft, 'draftsBegun'>,
): void {
  // If the person has begun another draft meanwhile, that one keeps its own pick.
  const drafted = state.pickedEnvironments[DRAFT_CONVERSATION_ID];
  const isOfThisDraft = state.draftsBegun === sent.draftsBegun && (!drafted || drafted.id === used?.id);
  if (isOfThisDraft) state.forgetDraftEnvironment(DRAFT_CONVERSATION_ID);
  rememberStartedTask(state, conversation, used);
}
