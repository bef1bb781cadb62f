import {
  type AnyEventHandler,
  type PresenceChannel,
  type PrivateChannel,
  SUBSCRIBED_EVENT,
} from './collab-socket';

/** The part of the WebSocket client's channels that is used here. */
export interface JoinedChannel {
  subscribed: boolean;
  bind(event: string, handler: Handler): unknown;
  unbind(event: string, handler: Handler): unknown;
  bind_global(handler: GlobalHandler): unknown;
  unbind_global(handler?: GlobalHandler): unknown;
  trigger(event: string, body: unknown): boolean;
}

export interface JoinedPresenceChannel extends JoinedChannel {
  members: { each(visit: (member: ChannelMember) => void): void };
}

interface ChannelMember {
  id: string;
  info: unknown;
}

/** Called with the data of the event. For an event from another member, there is a second argument with their id. */
type Handler = (...given: never[]) => void;

type GlobalHandler = (event: string, body: unknown) => void;

export function privateChannelOf(channel: JoinedChannel): PrivateChannel {
  const globalHandlers = new Map<AnyEventHandler, GlobalHandler>();
  const wrapped: PrivateChannel = {
    listen(event, handler) {
      channel.bind(wireName(event), handler);
      return wrapped;
    },
    stopListening(event, handler) {
      channel.unbind(wireName(event), handler);
      return wrapped;
    },
    listenToAll(handler) {
      const global: GlobalHandler = (event, body) => {
        if (!event.startsWith('pusher:')) handler(body, event);
      };
      globalHandlers.set(handler, global);
      channel.bind_global(global);
      return wrapped;
    },
    stopListeningToAll(handler) {
      const global = globalHandlers.get(handler);
      // Without a handler, the library would remove all of them.
      if (global) channel.unbind_global(global);
      globalHandlers.delete(handler);
      return wrapped;
    },
  };
  return wrapped;
}

export function presenceChannelOf(channel: JoinedPresenceChannel): PresenceChannel {
  const wrapped: PresenceChannel = Object.assign(privateChannelOf(channel) as PresenceChannel, {
    here<Member>(handler: (members: Member[]) => void) {
      const tell = () => {
        const members: Member[] = [];
        channel.members.each((member) => members.push(member.info as Member));
        handler(members);
      };
      channel.bind(SUBSCRIBED_EVENT, tell);
      // The event is only sent when the channel is joined. If that has already happened, the handler is called here,
      // because it would otherwise wait for the next reconnect.
      if (channel.subscribed) queueMicrotask(() => channel.subscribed && tell());
      return wrapped;
    },
    joining<Member>(handler: (member: Member) => void) {
      channel.bind('pusher:member_added', (member: ChannelMember) => handler(member.info as Member));
      return wrapped;
    },
    leaving<Member>(handler: (member: Member) => void) {
      channel.bind('pusher:member_removed', (member: ChannelMember) => handler(member.info as Member));
      return wrapped;
    },
    whisper(event: string, body: unknown) {
      channel.trigger(`client-${event}`, body);
      return wrapped;
    },
    listenForWhisper(event: string, handler: Handler) {
      channel.bind(`client-${event}`, handler);
      return wrapped;
    },
  });
  return wrapped;
}

/** The names of the program's own events begin with a dot, which is not sent. */
const wireName = (event: string) => (event.startsWith('.') ? event.slice(1) : event);
