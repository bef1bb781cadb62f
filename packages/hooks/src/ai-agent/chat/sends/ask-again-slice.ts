/*
 * Repeats a turn of a conversation, with its prompt unchanged or edited, and streams the new
 * reply. The messages to show meanwhile are built first, then the request fields, and both go to
 * `runStream`, which hides the replaced messages and opens the request.
 */
import { streamAskAgain } from '@velmora/core/ai-agent/requests/reply-stream-requests';
import { type SentAsset, assetIdsOf } from '@velmora/core/conversation/message-attachments';
import type { AiChatParts } from '../ai-chat-parts';
import type { AiSliceCreator } from '../store/ai-chat-state';
import type { RunResult, StreamRun } from '../streams/stream-run';
import { askFields, type SendBoxPicks } from './send-fields';
import { replyOverlay, sendOverlay } from './send-overlay';

export interface AskAgain extends SendBoxPicks, Pick<StreamRun, 'onSaved'> {
  conversationId: string;
  /** The prompt of the last turn. */
  messageId: string;
  /** The messages that the new turn replaces. */
  dropLocalIds: readonly string[];
  /** Only set when the prompt is edited. They replace its text and attachments. */
  newWords?: string;
  /**
   * Without `newWords`, this and `clientId` are ignored.
   */
  assets?: readonly SentAsset[];
  clientId?: string;
}

export interface AiAskAgainSlice {
  /** Offline, sends nothing and returns null. */
  askTurnAgain(ask: AskAgain): Promise<RunResult | null>;
}

export function createAiAskAgainSlice(parts: AiChatParts): AiSliceCreator<AiAskAgainSlice> {
  return (_set, get) => ({
    async askTurnAgain(ask) {
      if (!get().online) return null;
      const { conversationId, messageId, newWords, assets, clientId, model } = ask;
      // Compares with undefined, so an empty text still counts as an edit, for example when only
      // attachments remain.
      const edit =
        newWords === undefined
          ? null
          : sendOverlay(parts, get(), {
              conversationId,
              content: newWords,
              assets,
              clientId,
              model,
            });
      // Both kinds of overlay come with the `aiClientId` that the request sends, so the shown
      // reply and the requested one share an id.
      const { overlay, aiClientId } =
        edit ?? replyOverlay(parts, conversationId, [messageId, ...ask.dropLocalIds], model);
      // Without an edit, `edit` is null and its spread adds nothing, so the request has no
      // message, client id or asset ids.
      const fields = {
        ai_client_id: aiClientId,
        ...askFields(parts, ask),
        ...(edit && { message: newWords, client_id: edit.clientId, asset_ids: assetIdsOf(assets) }),
      };

      return get().runStream({
        overlay,
        hideLocalIds: ask.dropLocalIds,
        onSaved: ask.onSaved,
        open: (signal) => streamAskAgain(parts.http, conversationId, messageId, fields, signal),
      });
    },
  });
}
