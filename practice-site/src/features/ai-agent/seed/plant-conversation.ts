/*
 * Turns a short script of questions and answers into saved conversation rows. The conversation is
 * created first, then the lines are saved in order, and a reply also stores its tool calls and is
 * charged. The order matters, because the size of a prompt is read from the messages saved so far.
 */
import { storedPart, type ReplyPart } from '@velmora/core/ai-agent/reply/reply-parts';
import type { Metadata } from '@velmora/core/conversation/metadata';
import { randomUUID } from 'node:crypto';
import type { Site } from '../../../kit/site';
import { chargeOfReply } from '../../../shared/points/point-prices';
import { chargeConversation } from '../conversations/point-usage';
import { charactersOf } from '../conversations/records';
import { createConversation } from '../conversations/save-conversation';
import { ASSET_PLACE_KIND, saveMessage } from '../conversations/save-message';
import type { AiConversationRow } from '../rows';
import { saveToolCalls } from '../work/save-tool-calls';

export const SEEDED_PERSON = 'lin';

const RUN = { model: 'practice-swift', thinking_level: 'medium' };

/** One message, which was written `ago` minutes ago. */
export type Line = { ago: number } & (
  | { asks: string; assetIds?: string[] }
  | { says: string | ReplyPart[]; metadata?: Metadata }
);

/**
 * Needs at least one line, oldest first, because the first line dates the conversation. A
 * `created_at` in `columns` would win over that date.
 */
export function plantConversation(site: Site, columns: AiConversationRow, lines: Line[]): void {
  const conversationId = columns.id;
  createConversation(site, SEEDED_PERSON, { created_at: site.ago(lines[0]!.ago), ...columns });

  for (const line of lines) {
    // The id is made before saving, because attached assets and tool calls refer to it.
    const message = { id: randomUUID(), conversationId, createdAt: site.ago(line.ago) };
    if ('asks' in line) {
      const place = { kind: ASSET_PLACE_KIND, id: message.id };
      const metadata = line.assetIds && {
        ...site.services.assets.attach(SEEDED_PERSON, line.assetIds, place),
      };
      saveMessage(site, { ...message, personId: SEEDED_PERSON, content: line.asks, metadata });
      continue;
    }
    const parts: ReplyPart[] =
      typeof line.says === 'string' ? [{ type: 'text', text: line.says }] : line.says;
    // Only text parts become the message's content. Thinking and tool parts survive in
    // `reply_parts`.
    const content = parts.flatMap((part) => (part.type === 'text' ? part.text : [])).join('\n\n');
    // Read before the reply is saved, so that the reply does not count towards its own prompt.
    // Characters stand in for tokens here and in the charge.
    const prompt = charactersOf(site.tables, conversationId);
    const metadata = { ...RUN, ...line.metadata, reply_parts: parts.map(storedPart) };
    saveMessage(site, { ...message, content, metadata });
    saveToolCalls(site, message.id, parts);
    chargeConversation(site, conversationId, {
      usage: 'ai',
      kindLabel: columns.mode === 'task' ? '規劃' : '對話回覆',
      charge: chargeOfReply({ prompt, completion: content.length }),
      promptTokens: prompt,
      completionTokens: content.length,
      model: RUN.model,
      thinkingLevel: RUN.thinking_level,
      openedAt: message.createdAt,
    });
  }
  // Written after the last message, so the row ends with the count from `columns`, or 0, whatever
  // the saving did to it.
  site.tables.ai_conversations.patch(conversationId, { unread_count: columns.unread_count ?? 0 });
}
