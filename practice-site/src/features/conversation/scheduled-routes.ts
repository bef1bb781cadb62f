/*
 * Lets a person schedule a message, change it, delete it or send it at once. A scheduled message
 * is reachable only by its writer, through `ownRow`, and `changeableRow` also refuses one that is
 * being sent. The id given at scheduling is the thread through it all: assets are attached under
 * it, and the sent message is looked up by it. Checks come before the writes, so a refused change
 * leaves the stored row as it was.
 */
import { serverTimeMs } from '@velmora/core/time/time-words';
import type { MessageAttachment } from '@velmora/core/conversation/message';
import { scheduledMessageEndpoints as endpoints } from '@velmora/core/conversation/scheduled/scheduled-message-requests';
import { sendTimeProblem, sendTimeProblemWords } from '@velmora/core/conversation/scheduled/send-time';
import type { SiteTables } from '../../kit/feature';
import { found, invalid, refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { messageBodyOf, namedMentions, placeOfMessage, refusedIfEmpty } from './message-body';
import { joinedConversation } from './participants';
import type { ScheduledRow } from './rows';
import { scheduledBodyOf, scheduledColumnsOf, sendScheduled } from './scheduled-sending';

export const scheduledRoutes = [
  serve(endpoints.schedule, ({ person, params, form }, site) => {
    const { id: conversationId } = joinedConversation(site.tables, person.id, params.conversationId);
    if (form.parent_id) {
      const parent = site.tables.chat_messages.get(form.parent_id);
      // A parent that does not exist fails the first test, since its conversation id is then
      // undefined. The parent must be a top-level message that is not deleted, in this same
      // conversation.
      if (parent?.conversation_id !== conversationId || parent.parent_id || parent.deleted_at) {
        return invalid({ parent_id: ['找不到要回覆的訊息。'] });
      }
    }
    const time = site.time();
    const id = crypto.randomUUID();
    // The send time is spread in before the body on purpose of order: a bad time ends the request
    // before `messageBodyOf` attaches any assets.
    const row = site.tables.chat_scheduled_messages.put({
      id,
      writer_id: person.id,
      conversation_id: conversationId,
      parent_id: form.parent_id || null,
      ...waitingUntil(site, form.send_at),
      ...scheduledColumnsOf(messageBodyOf(site, person.id, { id, conversationId }, form)),
      created_at: time,
      updated_at: time,
    });
    return responseOf(row);
  }),

  serve(endpoints.update, ({ person, params, body }, site) => {
    const row = changeableRow(site.tables, person.id, params.id);
    const was = scheduledBodyOf(row);
    // A field that the request leaves out keeps its old value. Blank content does replace the old
    // text, and is then accepted only if a picture or file remains.
    const changed = refusedIfEmpty({
      content: body.content?.trim() ?? was.content,
      mentions: body.mentions
        ? namedMentions(site.tables, row.conversation_id!, body.mentions)
        : was.mentions,
      pics: without(was.pics, body.remove_pics),
      files: without(was.files, body.remove_files),
    });
    // Without a new `send_at`, the status and the send time stay as they were.
    const saved = site.tables.chat_scheduled_messages.put({
      ...row,
      ...scheduledColumnsOf(changed),
      ...(body.send_at !== undefined && waitingUntil(site, body.send_at)),
      updated_at: site.time(),
    });
    // The chat must not be able to read an asset that was removed from the message.
    const kept = [...changed.pics, ...changed.files];
    // The comparison is by object identity. It works because `without` filters the lists and
    // passes on the same attachment objects.
    for (const attachment of [...was.pics, ...was.files]) {
      if (!kept.includes(attachment)) site.tables.assetBindings.remove(String(attachment.id));
    }
    return responseOf(saved);
  }),

  serve(endpoints.delete, ({ person, params }, { tables, services }) => {
    // A 404 would mean that the message was deleted.
    if (tables.chat_messages.get(params.id)) return refusal(409, '這則訊息已經送出了。');
    const { id } = changeableRow(tables, person.id, params.id);
    tables.chat_scheduled_messages.remove(id);
    services.assets.detach(placeOfMessage(id));
  }),

  serve(endpoints.sendNow, ({ person, params: { id } }, site) => {
    // A second press finds the message that the first one made.
    if (site.tables.chat_messages.get(id)?.sender_id !== person.id) {
      const sent = sendScheduled(site, ownRow(site.tables, person.id, id));
      if (!sent.ok) return refusal(422, sent.reason);
    }
    return { data: { message_id: id } };
  }),
];

const responseOf = (row: ScheduledRow) => ({ data: { ...row, send_at: row.send_at! } });

/**
 * With no ids given, nothing is removed.
 */
const without = (attachments: MessageAttachment[], ids: MessageAttachment['id'][] = []) =>
  attachments.filter(({ id }) => !ids.includes(id));

/**
 * A row that belongs to someone else gets the same 404 as a missing one, so its existence is not
 * revealed.
 */
function ownRow(tables: SiteTables, personId: string, id: string): ScheduledRow {
  const row = tables.chat_scheduled_messages.get(id);
  return found(row?.writer_id === personId && row, '找不到這則排程訊息。');
}

function changeableRow(tables: SiteTables, personId: string, id: string): ScheduledRow {
  const row = ownRow(tables, personId, id);
  if (row.status === 'sending') throw refusal(409, '這則訊息正在送出，不能再變更。');
  return row;
}

/**
 * The client requires a time at least a minute ahead. The site accepts any later time, since the request took a while.
 */
function waitingUntil(site: Site, sendAt: string) {
  const ms = serverTimeMs(sendAt);
  // A time that cannot be read is refused like one that has passed, and so is the present moment
  // itself.
  if (ms === null || ms <= site.now()) throw invalid({ send_at: ['傳送時間必須在未來。'] });
  // Only the too-far problem is acted on. A time 30 seconds ahead is therefore accepted.
  if (sendTimeProblem(sendAt, site.ago(0)) === 'too-far')
    throw invalid({ send_at: [sendTimeProblemWords('too-far')] });
  // Setting a new time also puts the message back to waiting and clears the reason why it was not
  // sent.
  return { send_at: new Date(ms).toISOString(), status: 'waiting', unsent_reason: null };
}
