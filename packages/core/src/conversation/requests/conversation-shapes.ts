/*
 * Checks the site's chat records at run time and fills their gaps, so that other code can rely on
 * the fields being there. Small helpers for text, flags and lists are combined into shapes for
 * messages, participants and conversations. `chatAnswerShape` loosens three fields of
 * `conversationShape` to keep "left out" apart from "empty", and `chatOf` then turns such an
 * answer into a `Conversation`.
 */
import * as v from 'valibot';
import { idAsText, idOrNull, lenientOptional, rowsOf } from '../../http/endpoint';
import { isPlainRecord } from '../../value/is-plain-record';
import type { Conversation } from '../conversation';
import { EXTERNAL_PLATFORMS } from '../sender-types';

// The records of `conversation.ts` and `message.ts` as the site sends them. Only ids are required.

const textOrNull = v.nullish(v.string(), null);
const textOrEmpty = v.nullish(v.string(), '');
/**
 * Only null and a missing value become false. A value of another type, such as 1, still fails the
 * check.
 */
const flag = v.nullish(v.boolean(), false);
/**
 * Null or a missing list becomes an empty one, so readers can loop over it without a check.
 */
const listOf = <Row extends v.GenericSchema>(row: Row) => v.nullish(rowsOf(row), []);
const metadataRecord = v.custom<Record<string, unknown>>(isPlainRecord);
/**
 * With `fallback`, metadata of the wrong kind becomes null instead of making the whole record
 * fail.
 */
const metadata = v.fallback(v.nullable(metadataRecord), null);

export const mentionTargetShape = v.object({ kind: v.picklist(['member', 'workflow']), id: v.string() });

/**
 * The id keeps the type it came with: 7 stays a number and "7" stays text.
 */
export const attachmentIdShape = v.union([v.number(), v.string()]);

const attachmentShape = v.object({
  id: attachmentIdShape,
  name: textOrEmpty,
  url: v.string(),
  thumb_url: v.nullish(v.string()),
  mime_type: textOrEmpty,
  size: v.nullish(v.number(), 0),
  asset_id: v.nullish(idAsText),
});

const reactionShape = v.object({
  emoji: v.string(),
  count: v.number(),
  users: listOf(v.object({ id: idAsText, type: textOrEmpty, name: textOrEmpty })),
  reacted: flag,
});

/**
 * A missing name becomes empty text, for which `getSenderName` shows its own wording for members
 * and workflows.
 */
const senderShape = v.object({ id: idAsText, type: v.string(), name: textOrEmpty, avatarUrl: textOrNull });

/**
 * A missing type counts as `text`, but an unknown one is kept, as `MessageType` allows. An empty
 * `parent_id` becomes null, so the message is not taken for a reply.
 */
export const messageShape = v.object({
  id: idAsText,
  conversation_id: idAsText,
  parent_id: v.pipe(
    idOrNull,
    v.transform((id) => id || null),
  ),
  sender_type: textOrNull,
  sender_id: idOrNull,
  type: v.nullish(v.string(), 'text'),
  content: textOrEmpty,
  metadata,
  pics: listOf(attachmentShape),
  files: listOf(attachmentShape),
  created_at: textOrEmpty,
  reactions: listOf(reactionShape),
  thread: lenientOptional(v.nullable(v.object({ replies_count: v.number(), latest_reply_at: textOrEmpty }))),
  sender: lenientOptional(senderShape),
});

/**
 * An unknown role becomes `member`, so it never gives someone the rights of an admin.
 */
const participantShape = v.object({
  id: idAsText,
  conversation_id: idAsText,
  participant_type: textOrEmpty,
  participant_id: idAsText,
  role: v.fallback(v.picklist(['admin', 'member']), 'member'),
  last_read_at: textOrNull,
  participant: v.object({ id: idAsText, name: textOrEmpty, avatarUrl: textOrNull }),
});

/**
 * An unknown `type` fails, while an unknown platform becomes null. An `is_group` that is not a
 * boolean becomes `undefined`, which makes an internal chat count as one-on-one. `latest_message`
 * is a list despite its name.
 */
export const conversationShape = v.object({
  id: idAsText,
  type: v.picklist(['internal', 'external', 'ai']),
  custom_agent_id: idOrNull,
  title: textOrNull,
  creator_id: v.nullish(idAsText, ''),
  external_platform: v.fallback(v.nullable(v.picklist(EXTERNAL_PLATFORMS)), null),
  external_channel_id: idOrNull,
  project_id: v.nullish(idAsText),
  is_group: v.fallback(v.optional(v.boolean()), undefined),
  metadata,
  created_at: textOrEmpty,
  updated_at: textOrEmpty,
  is_starred: flag,
  is_archived: flag,
  unread_count: v.nullish(v.number(), 0),
  last_message_at: textOrNull,
  last_message_preview: textOrNull,
  last_customer_message_at: v.nullish(v.string()),
  last_message_sender_type: v.nullish(v.string()),
  last_message_sender_id: v.nullish(idAsText),
  latest_message: listOf(messageShape),
  participants: listOf(participantShape),
});

/**
 * An internal or customer chat. Saves send the last three fields back, so one that the site has left out is `undefined`
 * and not empty.
 */
export const chatAnswerShape = v.object({
  ...conversationShape.entries,
  title: lenientOptional(v.nullable(v.string())),
  metadata: lenientOptional(v.nullable(metadataRecord)),
  participants: lenientOptional(rowsOf(participantShape)),
});
export type ChatAnswer = v.InferOutput<typeof chatAnswerShape>;

/**
 * For these fields null or an empty list is a real value that replaces the known one. If the known
 * title is "Sales", an answer with a null title gives null, and one without a title gives "Sales".
 */
type Savable = Pick<Conversation, 'title' | 'metadata' | 'participants'>;
/**
 * Its list is handed out uncopied to each chat that falls back on it, so participants must not be
 * added in place.
 */
const NOTHING_KNOWN: Savable = { title: null, metadata: null, participants: [] };

/** Fields that the site has left out get their `known` values. */
export const chatOf = (
  { title, metadata, participants, ...answer }: ChatAnswer,
  known: Savable = NOTHING_KNOWN,
): Conversation => ({
  ...answer,
  title: title === undefined ? known.title : title,
  metadata: metadata === undefined ? known.metadata : metadata,
  participants: participants ?? known.participants,
});

/**
 * The name is required here, unlike that of a participant, which may be empty.
 */
export const employeeShape = v.object({ id: idAsText, name: v.string(), email: textOrEmpty });
