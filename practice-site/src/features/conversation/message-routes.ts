/*
 * Serves the requests to send a message, reply, search a conversation and react. Each handler
 * first looks up the conversation or message on behalf of the person, so a request from an
 * outsider ends before anything is read out or written. Sending and replying then share `sendNow`,
 * and the two reaction routes share `react`.
 */
import { messageEndpoints as endpoints } from '@velmora/core/conversation/requests/message-endpoints';
import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import { invalid } from '../../kit/refusal';
import { serve, type RequestOf } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { messageBodyOf } from './message-body';
import { joinedConversation, readableMessage } from './participants';
import { messageRecord, messagesOf } from './records';

const MOST_HITS = 50;

export const messageRoutes = [
  serve(endpoints.send, ({ person, params, form }, site) => {
    const { id } = joinedConversation(site.tables, person.id, params.conversationId);
    return sendNow(site, person.id, form, id, null);
  }),

  serve(endpoints.reply, ({ person, params, form }, site) => {
    const { message, conversation } = readableMessage(site.tables, person.id, params.messageId);
    // Threads are one level deep: a message that has a parent cannot become a parent itself.
    if (message.parent_id) return invalid({ parent_id: ['回覆串裡的訊息不能再開回覆串。'] });
    return sendNow(site, person.id, { ...form, mentions: [] }, conversation.id, message.id);
  }),

  serve(endpoints.search, ({ person, query }, { tables }) => {
    const { id } = joinedConversation(tables, person.id, query.conversation_id);
    const words = query.query.trim().toLowerCase();
    // A blank query finds nothing, because the empty string would otherwise be contained in every
    // message.
    const hits = messagesOf(tables, id).filter(
      ({ content }) => words && content?.toLowerCase().includes(words),
    );
    // The hits come oldest first, so the slice keeps the latest ones and the reversal puts the
    // newest on top. Of 120 hits, numbers 120 down to 71 are returned.
    return {
      data: hits
        .slice(-MOST_HITS)
        .reverse()
        .map((hit) => messageRecord(tables, hit)),
    };
  }),

  serve(endpoints.addReaction, (request, site) => react(request, site, true)),
  serve(endpoints.toggleReaction, (request, site) => react(request, site)),
];

/** The `client_id` becomes the message's id. */
function sendNow(
  site: Site,
  personId: string,
  form: RequestOf<typeof endpoints.send>['form'],
  conversationId: string,
  parentId: string | null,
) {
  // Both tables are checked because a scheduled message keeps its id when it is sent. The check
  // must stay ahead of `messageBodyOf`, which attaches assets to the place of this id.
  const { chat_messages: messages, chat_scheduled_messages: scheduled } = site.tables;
  const isTaken = messages.get(form.client_id) ?? scheduled.get(form.client_id);
  if (!form.client_id || isTaken) throw invalid({ client_id: ['這個 client_id 不能使用。'] });

  const row = site.services.chat.post({
    ...messageBodyOf(site, personId, { id: form.client_id, conversationId }, form),
    id: form.client_id,
    conversationId,
    parentId,
    senderType: USER_PARTICIPANT_TYPE,
    senderId: personId,
  });
  return { data: messageRecord(site.tables, row) };
}

/**
 * With `wanted` set, repeating the request changes nothing; without it, a second request takes the
 * reaction back.
 */
function react(
  { person, params, body }: RequestOf<typeof endpoints.addReaction>,
  { tables, time }: Site,
  wanted?: true,
): void {
  const { message } = readableMessage(tables, person.id, params.messageId);
  if (!body.emoji) throw invalid({ emoji: ['請選一個表情。'] });
  const reaction = {
    message_id: message.id,
    user_type: USER_PARTICIPANT_TYPE,
    user_id: person.id,
    emoji: body.emoji,
  };
  // The match includes the emoji, so one person can leave several different emojis on a message.
  const given = tables.chat_message_reactions.find(reaction);
  if (!given) tables.chat_message_reactions.add({ ...reaction, created_at: time() });
  else if (!wanted) tables.chat_message_reactions.remove(given.id);
}
