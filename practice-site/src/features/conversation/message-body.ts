import type { MentionTarget, MessageAttachment, MessageMention } from '@velmora/core/conversation/message';
import { MOST_ATTACHMENTS } from '@velmora/core/conversation/send-box/attachment-limits';
import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import type { SiteTables } from '../../kit/feature';
import { invalid } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { ownParticipant, WORKFLOW_TYPE } from './participants';

const ASSET_PLACE_KIND = 'chat-message';

/** What a message says, whether it is sent now or scheduled. */
export interface MessageBody {
  content: string;
  mentions: MessageMention[];
  pics: MessageAttachment[];
  files: MessageAttachment[];
}

/** Reads the fields that the message form and the scheduling form share, or ends the request with a 422. */
export function messageBodyOf(
  site: Site,
  personId: string,
  { id, conversationId }: { id: string; conversationId: string },
  form: { content: string; mentions: MentionTarget[]; asset_ids: string[] },
): MessageBody {
  if (form.asset_ids.length > MOST_ATTACHMENTS) {
    throw invalid({ asset_ids: [`一則訊息最多附加 ${MOST_ATTACHMENTS} 個圖片或檔案。`] });
  }
  return refusedIfEmpty({
    // A multipart form ends each line with CR LF.
    content: form.content.replaceAll('\r\n', '\n').trim(),
    mentions: namedMentions(site.tables, conversationId, form.mentions),
    ...site.services.assets.attach(personId, form.asset_ids, placeOfMessage(id)),
  });
}

export function refusedIfEmpty(body: MessageBody): MessageBody {
  if (!body.content && body.pics.length + body.files.length === 0)
    throw invalid({ content: ['訊息不能是空的。'] });
  return body;
}

/** Where a message's assets are shown. A Scheduled Message keeps its id, and so its place, when it is sent. */
export const placeOfMessage = (id: string) => ({ kind: ASSET_PLACE_KIND, id });

/** Everybody who can read a message can read its assets. */
export function letReadersSeeAssets({ tables, services }: Site): void {
  services.assets.setReaders(ASSET_PLACE_KIND, (personId, id) => {
    const conversationId = tables.chat_messages.get(id)?.conversation_id;
    if (conversationId) return ownParticipant(tables, personId, conversationId) !== undefined;
    return tables.chat_scheduled_messages.get(id)?.writer_id === personId;
  });
}

/** Adds the names. A mention of someone who is not in the conversation is dropped. */
export function namedMentions(
  tables: SiteTables,
  conversationId: string,
  targets: MentionTarget[],
): MessageMention[] {
  return targets.flatMap(({ kind, id }) => {
    const participant = tables.chat_conversation_participants.find({
      conversation_id: conversationId,
      participant_type: kind === 'member' ? USER_PARTICIPANT_TYPE : WORKFLOW_TYPE,
      participant_id: id,
    });
    return participant ? [{ kind, id, name: participant.participant_name ?? '' }] : [];
  });
}
