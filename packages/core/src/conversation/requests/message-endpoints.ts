import * as v from 'valibot';
import { endpoint, rowsOf } from '../../http/endpoint';
import { CONVERSATION_API_PATH, MESSAGE_API_PATH, ONE_MESSAGE_API_PATH } from '../message-api-path';
import { mentionTargetShape, messageShape } from './conversation-shapes';

/** Files are not part of this request. Each was uploaded as an asset when it was attached, and is sent by its id. */
export const mentionAndAssetFields = {
  mentions: v.optional(v.array(mentionTargetShape), []),
  asset_ids: v.optional(v.array(v.string()), []),
};

const messageForm = v.object({
  content: v.optional(v.string(), ''),
  type: v.literal('text'),
  client_id: v.string(),
  ...mentionAndAssetFields,
});
/** Without an id, the message has the `client_id` with which it was sent. */
const oneMessage = v.object({
  data: v.object({ ...messageShape.entries, id: v.optional(messageShape.entries.id) }),
});
const reaction = v.object({ emoji: v.string() });

export const messageEndpoints = {
  send: endpoint({
    method: 'POST',
    path: `${CONVERSATION_API_PATH}/messages`,
    form: messageForm,
    whenLost: 'look',
    answer: oneMessage,
  }),
  reply: endpoint({
    method: 'POST',
    path: `${ONE_MESSAGE_API_PATH}/thread`,
    form: v.omit(messageForm, ['mentions']),
    whenLost: 'look',
    answer: oneMessage,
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
    body: reaction,
    whenLost: 'again',
    does: 'set',
    answer: 'none',
  }),
  toggleReaction: endpoint({
    method: 'POST',
    path: `${ONE_MESSAGE_API_PATH}/reactions/toggle`,
    body: reaction,
    whenLost: 'look',
    answer: 'none',
  }),
};
