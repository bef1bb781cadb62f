import * as v from 'valibot';
import { endpoint, rowsOf } from '../../http/endpoint';
import { CONVERSATION_API_PATH, MESSAGE_API_PATH, ONE_MESSAGE_API_PATH } from '../message-api-path';
import { mentionTargetShape, messageShape } from './conversation-shapes';

/** Files are not part of this request. Each was uploaded as an asset when it was attached, and is sent by its id. */
export const mentionAndAssetEntries = {
  mentions: v.optional(v.array(mentionTargetShape), []),
  asset_ids: v.optional(v.array(v.string()), []),
};

const messageFormShape = v.object({
  content: v.optional(v.string(), ''),
  type: v.literal('text'),
  client_id: v.string(),
  ...mentionAndAssetEntries,
});
/** Without an id, the message has the `client_id` with which it was sent. */
const oneMessageShape = v.object({
  data: v.object({ ...messageShape.entries, id: v.optional(messageShape.entries.id) }),
});
const reactionShape = v.object({ emoji: v.string() });

export const messageEndpoints = {
  send: endpoint({
    method: 'POST',
    path: `${CONVERSATION_API_PATH}/messages`,
    form: messageFormShape,
    whenLost: 'look',
    answer: oneMessageShape,
  }),
  reply: endpoint({
    method: 'POST',
    path: `${ONE_MESSAGE_API_PATH}/thread`,
    form: v.omit(messageFormShape, ['mentions']),
    whenLost: 'look',
    answer: oneMessageShape,
  }),
  search: endpoint({
    method: 'GET',
    path: `${MESSAGE_API_PATH}/messages/search`,
    query: v.object({ query: v.string(), conversation_id: v.string() }),
    answer: v.object({ data: rowsOf(messageShape) }),
  }),
  addReaction: endpoint({
    method: 'POST',
    path: `${ONE_MESSAGE_API_PATH}/reactions`,
    body: reactionShape,
    whenLost: 'again',
    does: 'set',
    answer: 'none',
  }),
  toggleReaction: endpoint({
    method: 'POST',
    path: `${ONE_MESSAGE_API_PATH}/reactions/toggle`,
    body: reactionShape,
    whenLost: 'look',
    does: 'set',
    answer: 'none',
  }),
};
