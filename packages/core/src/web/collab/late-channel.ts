import type { PresenceChannel } from './collab-socket';

/** A channel that is joined later, because its name is not known yet. Each call is passed on in its order. */
export function lateChannel(joined: Promise<PresenceChannel>): PresenceChannel {
  const late =
    <Name extends keyof PresenceChannel>(name: Name) =>
    (...given: Parameters<PresenceChannel[Name]>) => {
      void joined.then((channel) => (channel[name] as (...args: typeof given) => unknown)(...given));
      return channel;
    };
  const channel: PresenceChannel = {
    listen: late('listen'),
    stopListening: late('stopListening'),
    listenToAll: late('listenToAll'),
    stopListeningToAll: late('stopListeningToAll'),
    here: late('here'),
    joining: late('joining'),
    leaving: late('leaving'),
    whisper: late('whisper'),
    listenForWhisper: late('listenForWhisper'),
  };
  return channel;
}
