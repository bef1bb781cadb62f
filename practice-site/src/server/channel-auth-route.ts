/*
 * Decides whether a live connection may join a channel, using the channels that the features
 * declare. The full name must carry the prefix of the channel's kind and match its pattern, and
 * the parameters found that way go to the channel's own check.
 */
import { authorizeChannelEndpoint } from '@velmora/core/web/collab/channel-authorization';
import type { LiveChannel } from '../kit/live-channel';
import { matchPattern } from '../kit/match-pattern';
import { refusal } from '../kit/refusal';
import { serve, type Route } from '../kit/serve';

/** Allows a live connection to join a channel if the feature that declares the channel admits the person. */
export const channelAuthRoute = (channels: LiveChannel[]): Route =>
  serve(authorizeChannelEndpoint, ({ body, person }, site) => {
    const { socket_id: socketId, channel_name: fullName } = body;
    const channel = channels.find((each) => {
      const prefix = each.isPresence ? 'presence-' : 'private-';
      const params =
        fullName.startsWith(prefix) && matchPattern(each.name, fullName.slice(prefix.length), '.');
      // A channel that matches but doesn't admit the person doesn't end the search, so a later one
      // with a matching pattern may still admit them.
      return params && each.admits(person, params, site);
    });
    if (!channel) return refusal(403, '不能加入這個頻道。');

    const { id, name } = person;
    return site.live.authorize(
      socketId,
      fullName,
      channel.isPresence ? { id, info: { id, name } } : undefined,
    );
  });
