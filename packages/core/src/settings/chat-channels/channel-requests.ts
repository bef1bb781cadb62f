import * as v from 'valibot';
import { flag } from '../../ai-agent/settings/lists/list-rows';
import {
  type AnswerOf,
  call,
  callAt,
  endpoint,
  type Fresh,
  idAsText,
  lenientOptional,
  rowsOf,
} from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { listAddress } from '../../list-table/list-requests';
import { lookInListTable } from '../../list-table/look-in-list-table';

export const CHAT_CHANNEL_LIST_ADDRESS = listAddress('/settings/api/chat-channels');
export const CHANNELS_ADDRESS = '/chat-channel/api/chat-channels';
export const PLACES_ADDRESS = '/chat-channel/api/places';

const text = v.nullish(v.string(), '');
const optionShape = v.object({ value: idAsText, label: v.string() });
const projectId = v.nullish(idAsText, null);

const placeShape = v.object({
  /** Null for 私人. */
  project_id: projectId,
  name: v.string(),
  /** The roles that can be notified of messages in this place. */
  roles: v.nullish(rowsOf(optionShape), []),
});

const placesShape = v.object({
  data: rowsOf(placeShape),
  channel_types: rowsOf(optionShape),
  /** For each type of channel, the address to which its platform must send messages. */
  webhooks: v.fallback(v.record(v.string(), v.string()), {}),
});

/** The site never sends stored tokens and secrets, but only whether it has them. */
const channelShape = v.object({
  project_id: projectId,
  type: text,
  // If the site leaves one of these out, it stays undefined, so that a save does not send a made-up value.
  name: lenientOptional(v.string()),
  is_active: lenientOptional(v.boolean()),
  notification_role_ids: v.nullish(v.array(idAsText)),
  page_id: v.nullish(idAsText),
  verify_token: v.nullish(v.string()),
  instagram_account_id: v.nullish(idAsText),
  has_channel_token: flag,
  has_channel_secret: flag,
  has_app_secret: flag,
});

const payloadEntries = {
  name: v.string(),
  is_active: v.boolean(),
  notification_role_ids: v.optional(v.array(v.string())),
  page_id: v.optional(v.string()),
  verify_token: v.optional(v.string()),
  instagram_account_id: v.nullish(v.string()),
  channel_token: v.optional(v.string()),
  channel_secret: v.optional(v.string()),
  app_secret: v.optional(v.string()),
};

export const channelEndpoints = {
  places: endpoint({ method: 'GET', path: PLACES_ADDRESS, answer: placesShape }),
  create: endpoint({
    method: 'POST',
    path: CHANNELS_ADDRESS,
    body: v.object({ type: v.string(), project_id: v.nullable(v.string()), ...payloadEntries }),
    whenLost: 'if-missing',
    answer: 'none',
  }),
  // The address of the next two requests comes from the row of the list.
  read: endpoint({ method: 'GET', path: `${CHANNELS_ADDRESS}/:id`, answer: channelShape }),
  update: endpoint({
    method: 'PATCH',
    path: `${CHANNELS_ADDRESS}/:id`,
    body: v.object(payloadEntries),
    whenLost: 'again',
    answer: 'none',
  }),
};

export type ChannelPlace = v.InferOutput<typeof placeShape>;
export type ChannelPlacesAnswer = AnswerOf<typeof channelEndpoints.places>;
export type ChatChannelRecord = AnswerOf<typeof channelEndpoints.read>;
export type ChannelOption = v.InferOutput<typeof optionShape>;
export type NewChannelPayload = v.InferInput<typeof channelEndpoints.create.body>;
export type ChannelChangePayload = v.InferInput<typeof channelEndpoints.update.body>;

export const readChannelPlaces = (http: HttpClient) => call(http, channelEndpoints.places);

export const readChannel = (http: HttpClient, address: string) =>
  callAt(http, channelEndpoints.read, address);

export async function createChannel(http: HttpClient, body: NewChannelPayload): Promise<void> {
  const look = lookInListTable(http, channelEndpoints.create, CHAT_CHANNEL_LIST_ADDRESS, body.name);
  return call(http, channelEndpoints.create, { body, look });
}

export const updateChannel = (http: HttpClient, address: string, body: Fresh<ChannelChangePayload>) =>
  callAt(http, channelEndpoints.update, address, { body });
