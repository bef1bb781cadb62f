import {
  type BodyWriters,
  createBodyWriters,
  type WriterCaretMoves,
} from '@velmora/core/web/collab/body-writers';
import type { CollabSocket, PresenceChannel } from '@velmora/core/web/collab/collab-socket';
import type { MemberList } from '@velmora/core/web/collab/member-list';
import { createPresence } from '@velmora/core/web/collab/presence';

export interface BodyChannel {
  /** Null if there is no socket connection. */
  channel: PresenceChannel | null;
  /** The other people who have the body open. Null if the person is unknown. */
  presence: MemberList | null;
  writers: BodyWriters;
  leave(): void;
}

export interface BodyChannelOptions {
  socket: Pick<CollabSocket, 'joinPresence' | 'leave'> | null;
  channelName: string;
  personId: string | null;
  writerCaret(): WriterCaretMoves | null;
}

export function joinBodyChannel({
  socket,
  channelName,
  personId,
  writerCaret,
}: BodyChannelOptions): BodyChannel {
  const channel = socket?.joinPresence(channelName) ?? null;
  const writers = createBodyWriters(writerCaret);
  writers.listen(channel);
  let isJoined = channel !== null;

  return {
    channel,
    writers,
    presence: personId === null ? null : createPresence(channel, personId),
    leave() {
      // Leaves only once, because another part of the page may have joined the same channel since.
      if (isJoined) socket?.leave(channelName);
      isJoined = false;
    },
  };
}
