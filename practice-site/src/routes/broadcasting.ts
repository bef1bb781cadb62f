/*
 * Answers a client that asks to join a live channel: it checks the types of the input, then
 * whether the person may join, and only then has the live socket authorize the connection. Only
 * presence channels pass on who is joining.
 */
import { mayJoin } from '../live-channels';
import { isPresence } from '../live-socket';
import { invalid, refusal, type Route } from '../route';

export const broadcastingRoutes: Route[] = [
  {
    method: 'POST',
    path: '/broadcasting/auth',
    answer({ body, person }, site) {
      const { socket_id: socketId, channel_name: fullName } = body;
      if (typeof socketId !== 'string' || typeof fullName !== 'string')
        return invalid({ channel_name: ['缺少頻道。'] });
      if (!mayJoin(person, fullName, site.tables)) return refusal(403, '不能加入這個頻道。');
      const member = { id: person.id, info: { id: person.id, name: person.name } };
      return { body: site.live.authorize(socketId, fullName, isPresence(fullName) ? member : undefined) };
    },
  },
];
