/*
 * Connects any number of in-memory presence channels through one shared list of listeners. Both a
 * channel's whisper and a test's own `send` end in the same loop, which calls the handlers
 * synchronously.
 */
import type { PresenceChannel, WhisperEnvelope } from '@velmora/core/web/collab/collab-socket';
import type { PresenceMember } from '@velmora/core/web/collab/member-list';

type Handler = (body: never, envelope: WhisperEnvelope) => void;

/** A presence channel without a socket. Everything arrives at once, and the test may send anything as anybody. */
export function createHandRoom(members: PresenceMember[]) {
  let listeners: { channel: PresenceChannel; event: string; handler: Handler }[] = [];

  function send(event: string, body: unknown, envelope: WhisperEnvelope = {}, from?: PresenceChannel): void {
    // Filtering makes a new array, so a handler may add or remove listeners during delivery.
    // Without `from`, every channel hears the event.
    const others = listeners.filter((each) => each.event === event && each.channel !== from);
    // Each handler gets its own copy, so changing it cannot affect another listener.
    for (const { handler } of others) handler(structuredClone(body) as never, envelope);
  }

  function join(memberId: string): PresenceChannel {
    function listen(event: string, handler: Handler): PresenceChannel {
      listeners.push({ channel, event, handler });
      return channel;
    }
    const channel: PresenceChannel = {
      listen,
      // The prefix matches the one in `whisper`: whispering "move" sends "client-move".
      listenForWhisper: (event, handler) => listen(`client-${event}`, handler),
      listenToAll: () => channel,
      stopListeningToAll: () => channel,
      joining: (handler) => listen('joining', handler),
      leaving: (handler) => listen('leaving', handler),
      here(handler) {
        // Calls back immediately with the list given at creation; joining does not extend it.
        handler(members as never);
        return channel;
      },
      stopListening(_event, handler) {
        listeners = listeners.filter((each) => each.handler !== handler);
        return channel;
      },
      whisper(event, body) {
        send(`client-${event}`, body, { user_id: memberId }, channel);
        return channel;
      },
    };
    return channel;
  }

  return { join, send };
}
