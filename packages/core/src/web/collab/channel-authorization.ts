import * as v from 'valibot';
import { endpoint } from '../../http/endpoint';

/** Asks the site for permission to join a channel. The start-up data may contain another path for it. */
export const authorizeChannelEndpoint = endpoint({
  method: 'POST',
  path: '/broadcasting/auth',
  body: v.object({ socket_id: v.string(), channel_name: v.string() }),
  whenLost: 'again',
  does: 'ask',
  answer: v.object({ auth: v.string(), channel_data: v.optional(v.string()) }),
});
