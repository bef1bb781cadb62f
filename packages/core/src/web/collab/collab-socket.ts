/** The page's only live connection to the site. The names of the program's own events begin with a dot. */
export interface CollabSocket {
  /** Returns the same channel if it was already joined. */
  join(name: string): PrivateChannel;
  joinPresence(name: string): PresenceChannel;
  /** Leaves the channel and removes all of its listeners. */
  leave(name: string): void;
  /** Sent with a request as `X-Socket-ID`, so that the site does not report the change to this connection. */
  socketId(): string | undefined;
  disconnect(): void;
  /** Connects again at once if the connection was lost. Does nothing after `disconnect`. */
  resume(): void;
}

/**
 * This event is sent when the site has admitted the person to a channel, so also after each reconnect. Events that the
 * site sent before it are lost, even if `join` had already returned.
 */
export const SUBSCRIBED_EVENT = 'pusher:subscription_succeeded';

export type AnyEventHandler = (body: unknown, event: string) => void;

/** The type of the event's data can be declared by the handler: `listen('.row.updated', (row: UpdatedRow) => …)`. */
export interface PrivateChannel {
  listen<Body>(event: string, handler: (body: Body) => void): PrivateChannel;
  stopListening<Body>(event: string, handler: (body: Body) => void): PrivateChannel;
  /** For a channel whose events are named by the site. The protocol's own events are left out. */
  listenToAll(handler: AnyEventHandler): PrivateChannel;
  stopListeningToAll(handler: AnyEventHandler): PrivateChannel;
}

/** Sent with an event from another member. `user_id` is the id of that member. */
export interface WhisperEnvelope {
  user_id?: string;
}

export interface PresenceChannel {
  listen<Body>(event: string, handler: (body: Body) => void): PresenceChannel;
  stopListening<Body>(event: string, handler: (body: Body) => void): PresenceChannel;
  listenToAll(handler: AnyEventHandler): PresenceChannel;
  stopListeningToAll(handler: AnyEventHandler): PresenceChannel;
  /** Called with all members after each subscription, so also after a reconnect. */
  here<Member>(handler: (members: Member[]) => void): PresenceChannel;
  joining<Member>(handler: (member: Member) => void): PresenceChannel;
  leaving<Member>(handler: (member: Member) => void): PresenceChannel;
  /** Sends an event to the other members. `event` is its name without the "client-" of the protocol. */
  whisper(event: string, body: unknown): PresenceChannel;
  listenForWhisper<Body>(
    event: string,
    handler: (body: Body, envelope: WhisperEnvelope) => void,
  ): PresenceChannel;
}

/** Opens the page's only connection when it is first needed. */
export interface SocketHolder {
  /** The socket, or null while it is being opened. Opens it if necessary, and reports no failure. */
  get(): CollabSocket | null;
  /** Opens the connection, or waits for the attempt that is running. Rejects if it fails. */
  ready(): Promise<CollabSocket>;
  /** The socket, or null if there is none. Does not open one. */
  current(): CollabSocket | null;
  /** Only for the owner of this object. Leaving a channel does not close the connection. */
  close(): void;
}
