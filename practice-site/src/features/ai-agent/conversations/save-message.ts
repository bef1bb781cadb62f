import { previewFromMessage } from '@velmora/core/conversation/message-preview';
import type { Metadata } from '@velmora/core/conversation/metadata';
import { MOST_ATTACHMENTS } from '@velmora/core/conversation/send-box/attachment-limits';
import { AI_SENDER_TYPE, USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import { randomUUID } from 'node:crypto';
import { invalid } from '../../../kit/refusal';
import type { Site } from '../../../kit/site';
import type { Attachments } from '../../asset/assets';
import { metadataWith } from '../../conversation/rows';
import type { AiMessageRow } from '../rows';

const PREVIEW_LENGTH = 100;
export const ASSET_PLACE_KIND = 'ai-message';

export interface NewAiMessage {
  id?: string;
  conversationId: string;
  /** The person who wrote the message. Missing for a message of the agent. */
  personId?: string;
  content: string;
  metadata?: Metadata;
  createdAt?: string;
}

/** What a person sends. */
export interface Prompt {
  id: string;
  words: string;
  assetIds: string[];
}

/** Ends the request with a 422 unless the prompt can be saved. Call it before writing anything. */
export function checkedPrompt(
  { tables, services }: Site,
  personId: string,
  text: string,
  form: { client_id: string; asset_ids: string[] },
): Prompt {
  // A multipart form ends each line with CR LF.
  const words = text.replaceAll('\r\n', '\n').trim();
  if (!words && form.asset_ids.length === 0) throw invalid({ message: ['訊息不能是空的。'] });
  if (form.asset_ids.length > MOST_ATTACHMENTS)
    throw invalid({ asset_ids: [`一則訊息最多附加 ${MOST_ATTACHMENTS} 個圖片或檔案。`] });
  if (tables.ai_messages.get(form.client_id)) throw invalid({ client_id: ['這則訊息已經送出過了。'] });
  services.assets.requireUsable(personId, form.asset_ids);
  return { id: form.client_id, words, assetIds: form.asset_ids };
}

/** Saves the row now and its attachments a moment later, as the real site does. Returns the final row. */
export function savePrompt(
  site: Site,
  conversationId: string,
  personId: string,
  prompt: Prompt,
): AiMessageRow {
  const { id, words, assetIds } = prompt;
  const attachments = site.services.assets.attach(personId, assetIds, { kind: ASSET_PLACE_KIND, id });
  const bare = saveMessage(site, { id, conversationId, personId, content: words }, attachments);
  if (assetIds.length === 0) return bare;

  const metadata = metadataWith(bare, { ...attachments });
  site.services.chat.whenAttachmentsAreDue(() =>
    site.tables.ai_messages.patch(id, { metadata, updated_at: site.time() }),
  );
  return { ...bare, metadata };
}

/**
 * Writes a message, and updates what its conversation stores of the last one. A message of the agent counts as unread.
 */
export function saveMessage(
  { tables, time: timeNow }: Site,
  { id = randomUUID(), conversationId, personId, content, metadata = {}, createdAt }: NewAiMessage,
  previewed: Attachments = { pics: [], files: [] },
): AiMessageRow {
  const time = createdAt ?? timeNow();
  const unread = tables.ai_conversations.get(conversationId)?.unread_count ?? 0;
  tables.ai_conversations.patch(conversationId, {
    updated_at: time,
    last_message_at: time,
    last_message_preview: previewFromMessage(
      { content: plainStartOf(content), ...previewed },
      PREVIEW_LENGTH,
    ),
    unread_count: personId ? 0 : unread + 1,
  });
  return tables.ai_messages.put({
    id,
    conversation_id: conversationId,
    sender_type: personId ? USER_PARTICIPANT_TYPE : AI_SENDER_TYPE,
    sender_id: personId ?? null,
    type: 'text',
    content,
    metadata: JSON.stringify(metadata),
    created_at: time,
    updated_at: time,
  });
}

const plainStartOf = (markdown: string) => markdown.replace(/^(#+|>|-) |\*\*|`/gm, '').replace(/\s+/g, ' ');
