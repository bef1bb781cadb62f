import type { LookOutcome } from '@velmora/core/ai-agent/conversation/ai-conversation-list';
import { NEEDS_CONNECTION } from '@velmora/core/ai-agent/needs-connection';
import { agentOf } from '@velmora/core/ai-agent/send-box/agent-pick';
import { exactPick } from '@velmora/core/ai-agent/send-box/menu-pick';
import { modelsOfAgent } from '@velmora/core/ai-agent/send-box/model-pick';
import type { ChatInit, OfferedAgent } from '@velmora/core/conversation/chat-config';
import type { AiChatParts } from '../ai-chat-parts';
import type { AiChatStore } from '../store/ai-chat-state';
import { findAiConversation } from './find-ai-conversation';
import { showFoundConversation } from './show-found-conversation';

// The entry opens the conversation in the address when a visit begins. `beginAiChatEntry` runs before the first paint,
// `finishAiChatEntry` once the local database is open.

/** The result of a visit's entry. Null while it is running. */
export type AiChatEntry = LookOutcome | null;

export interface AiChatOpening {
  offeredAgents: readonly OfferedAgent[];
  /** The entry applies its Agent and model, and hands its text over to the send box. */
  quickStart: ChatInit;
}

export function defaultAiChatOpening(parts: AiChatParts): AiChatOpening {
  return { offeredAgents: parts.modelOffer().agents, quickStart: {} };
}

/** Returns null if the conversation must first be looked for. */
export function beginAiChatEntry(
  chat: AiChatStore,
  conversationId: string | null,
  { offeredAgents, quickStart }: AiChatOpening,
): AiChatEntry {
  const state = chat.getState();
  if (quickStart.initMessage) state.handOverQuickStart(quickStart.initMessage);
  // The person returns to the conversation that was open when they left, so nothing needs to change.
  if (conversationId !== null && conversationId === state.activeConversation?.id) return 'opened';

  if (!state.isDraft) state.startDraft();
  state.setLookedFor(conversationId);
  state.seedPicks(offeredAgents);
  const agent = agentOf(offeredAgents, quickStart.initAgent);
  if (agent) state.pickAgent(agent.id);
  const models = modelsOfAgent(offeredAgents, chat.getState().selectedAgent);
  const model = models.find(({ value }) => value === quickStart.initModel);
  if (model) state.showPicks({ model: exactPick(model.value) });

  return conversationId === null ? 'draft' : null;
}

/** `stillWanted` returns false once the person has opened something else or left the app. */
export async function finishAiChatEntry(
  parts: AiChatParts,
  chat: AiChatStore,
  conversationId: string | null,
  stillWanted: () => boolean,
): Promise<LookOutcome> {
  if (conversationId === null) return 'draft';
  const found = await findAiConversation(parts, chat, conversationId, { waitOnce: true });
  if (found === NEEDS_CONNECTION)
    console.warn('[ai-app] Conversation not available offline:', conversationId);
  const outcome = showFoundConversation(chat, conversationId, found, { wanted: stillWanted() });
  const { lookedFor, setLookedFor } = chat.getState();
  if (lookedFor === conversationId) setLookedFor(null);
  return outcome;
}
