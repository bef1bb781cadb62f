/*
 * Keeps the handlers of each joined channel in a map, so that a test can deliver run events
 * without a connection. Code under test joins and listens through `socket`, and `send` then calls
 * the matching handlers synchronously, in the order they were added.
 */
import type { CollabSocket, PrivateChannel } from '@velmora/core/web/collab/collab-socket';
import { channelOf } from '@velmora/core/workflow/run/run-channel';

/** A socket on which the test sends the events of runs. */
export function handRunSocket() {
  const channels = new Map<string, [event: string, handler: (body: never) => void][]>();
  const socket: Pick<CollabSocket, 'join' | 'leave'> = {
    join(name) {
      // Joining a name again shares the existing list, so earlier handlers stay.
      const handlers = channels.get(name) ?? [];
      channels.set(name, handlers);
      const channel: PrivateChannel = {
        listen(event, handler) {
          handlers.push([event, handler]);
          return channel;
        },
        stopListening: () => channel,
        listenToAll: () => channel,
        stopListeningToAll: () => channel,
      };
      return channel;
    },
    leave: (name) => void channels.delete(name),
  };
  return {
    socket,
    joined: () => [...channels.keys()],
    send(runId: string, event: string, body: unknown) {
      // For a run whose channel is not joined, nothing happens.
      for (const [listenedEvent, handler] of channels.get(channelOf(runId)) ?? [])
        if (listenedEvent === event) handler(body as never);
    },
  };
}
