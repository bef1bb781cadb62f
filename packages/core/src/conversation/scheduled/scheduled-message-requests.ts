import * as v from 'valibot';
import { call, endpoint, idAsText, idOrNull } from '../../http/endpoint';
import { afterSiteCheck } from '../../http/check-site';
import { lookInList } from '../../http/find-new';
import type { HttpClient } from '../../http/http-client';
import { isSameText } from '../../text/same-text';
import { serverTimeMs } from '../../time/time-words';
import type { MentionTarget, MessageAttachment } from '../message';
import { CONVERSATION_API_PATH, MESSAGE_API_PATH } from '../message-api-path';
import { attachmentIdShape, mentionTargetShape } from '../requests/conversation-shapes';
import { mentionAndAssetEntries } from '../requests/message-endpoints';
import { mentionTargetsOf } from '../requests/message-requests';
import type { ScheduledMessage } from './scheduled-message';

// All these requests reject without logging, so that the caller can show the site's error message.

const SCHEDULED_MESSAGE_PATH = `${MESSAGE_API_PATH}/scheduled-messages/:id` as const;

/**
 * The lists show the synced rows, so only the time of the response is shown. The id tells a row from that of another
 * message with the same words.
 */
const savedRowShape = v.object({ id: idOrNull, send_at: v.string() });
export type SavedScheduledMessage = v.InferOutput<typeof savedRowShape>;

export const scheduledMessageEndpoints = {
  schedule: endpoint({
    method: 'POST',
    path: `${CONVERSATION_API_PATH}/scheduled-messages`,
    form: v.object({
      content: v.optional(v.string(), ''),
      send_at: v.string(),
      parent_id: v.nullish(v.string()),
      ...mentionAndAssetEntries,
    }),
    whenLost: 'look',
    answer: v.object({ data: savedRowShape }),
  }),
  update: endpoint({
    method: 'PATCH',
    path: SCHEDULED_MESSAGE_PATH,
    body: v.object({
      content: v.optional(v.string()),
      mentions: v.optional(v.array(mentionTargetShape)),
      remove_pics: v.optional(v.array(attachmentIdShape)),
      remove_files: v.optional(v.array(attachmentIdShape)),
      send_at: v.optional(v.string()),
    }),
    whenLost: 'again',
    answer: v.object({ data: savedRowShape }),
  }),
  delete: endpoint({ method: 'DELETE', path: SCHEDULED_MESSAGE_PATH, whenLost: 'again', answer: 'none' }),
  sendNow: endpoint({
    method: 'POST',
    path: `${SCHEDULED_MESSAGE_PATH}/send-now`,
    whenLost: 'look',
    answer: v.object({ data: v.object({ message_id: idAsText }) }),
  }),
};

export interface ScheduledMessageInput {
  content: string;
  sendAt: string;
  parentId?: string | null;
  mentions?: readonly MentionTarget[];
  assetIds?: readonly string[];
}

/** The form fields of a scheduled message, in the order in which they are sent. */
export function scheduledMessageForm({
  content,
  sendAt,
  parentId,
  mentions = [],
  assetIds = [],
}: ScheduledMessageInput) {
  return {
    content,
    send_at: sendAt,
    parent_id: parentId || undefined,
    mentions: mentionTargetsOf(mentions),
    asset_ids: [...assetIds],
  };
}

/**
 * If the response was lost, the message is looked for among the scheduled messages on this device, which `readSynced`
 * returns.
 */
export async function scheduleMessage(
  http: HttpClient,
  conversationId: string,
  input: ScheduledMessageInput,
  readSynced: () => Promise<readonly ScheduledMessage[]> = async () => [],
): Promise<SavedScheduledMessage> {
  const look = lookInList(scheduledMessageEndpoints.schedule, {
    read: readSynced,
    isSent: (each) =>
      each.conversationId === conversationId &&
      each.parentId === (input.parentId || null) &&
      isSameText(each.content, input.content) &&
      serverTimeMs(each.sendAt) === serverTimeMs(input.sendAt),
    answerOf: ({ id, sendAt }) => ({ data: { id, send_at: sendAt } }),
  });
  const form = scheduledMessageForm(input);
  const asked = { params: { conversationId }, form, look: afterSiteCheck(http, look) };
  return (await call(http, scheduledMessageEndpoints.schedule, asked)).data;
}

/** Only the given fields are sent and changed. */
export interface ScheduledMessageChanges {
  content?: string;
  mentions?: readonly MentionTarget[];
  removePics?: MessageAttachment['id'][];
  removeFiles?: MessageAttachment['id'][];
  sendAt?: string;
}

export async function updateScheduledMessage(
  http: HttpClient,
  id: string,
  { content, mentions, removePics, removeFiles, sendAt }: ScheduledMessageChanges,
): Promise<SavedScheduledMessage> {
  const body = {
    content,
    mentions: mentions && mentionTargetsOf(mentions),
    remove_pics: removePics,
    remove_files: removeFiles,
    send_at: sendAt,
  };
  return (await call(http, scheduledMessageEndpoints.update, { params: { id }, body })).data;
}

export function deleteScheduledMessage(http: HttpClient, id: string): Promise<void> {
  return call(http, scheduledMessageEndpoints.delete, { params: { id } });
}

/** Returns the id of the sent message. `isGone` tells whether the scheduled one has left the list on this device. */
export async function sendScheduledMessageNow(
  http: HttpClient,
  id: string,
  isGone: () => Promise<boolean> = async () => false,
): Promise<string> {
  const look = afterSiteCheck(http, async () => ((await isGone()) ? { data: { message_id: id } } : null));
  return (await call(http, scheduledMessageEndpoints.sendNow, { params: { id }, look })).data.message_id;
}
