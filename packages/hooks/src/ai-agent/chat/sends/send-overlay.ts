import { streamingAiMessage } from '@velmora/core/ai-agent/reply/overlay-messages';
import { exactValueOf, pickFromValue } from '@velmora/core/ai-agent/send-box/menu-pick';
import { optimisticMessageId } from '@velmora/core/conversation/optimistic-message';
import { siteNow } from '@velmora/core/time/site-time';
import type { OverlaySlice } from '../../../chat/overlay-slice';
import { personMessage, type PersonMessageInput } from '../../../chat/person-message';
import { replyIdFor } from '../../../chat/sent-messages';
import type { AiChatParts } from '../ai-chat-parts';
import type { RunOverlay } from '../streams/stream-run';

/** The person's message and the empty reply that are shown while sending, with the ids that their rows will have. */
export function sendOverlay(
  parts: AiChatParts,
  state: OverlaySlice,
  input: PersonMessageInput & { model?: string | null },
): { overlay: RunOverlay; clientId: string; aiClientId: string } {
  const { message: user, clientId } = personMessage(parts, state, input);
  const { overlay, aiClientId } = replyOverlay(
    parts,
    input.conversationId,
    [clientId],
    input.model,
    replyIdFor(clientId, parts.newMessageId),
  );
  return {
    overlay: { ...overlay, user, userNeedsAttachments: Boolean(input.assets?.length) },
    clientId,
    aiClientId,
  };
}

/** Only the empty reply, for requests that send no new message. */
export function replyOverlay(
  parts: AiChatParts,
  conversationId: string,
  /** The rows after which the reply is shown. */
  follows: readonly string[],
  model?: string | null,
  aiClientId = parts.newMessageId(),
): { overlay: RunOverlay; aiClientId: string } {
  const ai = streamingAiMessage({
    id: optimisticMessageId(parts.newMessageId),
    conversationId,
    realId: aiClientId,
    model: model ? exactValueOf(pickFromValue(model)) : null,
    createdAt: siteNow().toISOString(),
    follows,
  });
  return { overlay: { user: null, ai, userNeedsAttachments: false }, aiClientId };
}
