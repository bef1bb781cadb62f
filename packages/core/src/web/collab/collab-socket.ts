/** The page's one live connection to the site. Names of the program's own events begin with a dot. */
export interface CollabSocket {
  /** A second join of a name answers the same channel. */
  join(name: string): PrivateChannel;
  joinPresence(name: string): PresenceChannel;
  /** Takes every listener of the page off the channel. */
  leave(name: string): void;
  /** Sent as `X-Socket-ID`, so that the site's broadcast of a change skips this connection. */
  socketId(): string | undefined;
  disconnect(): void;
  /** Connects again at once when the connection is down and was not closed. */
  resume(): void;
}

/**
 * A channel hears this event when the site has let it in, so again after each reconnect. What the site sent before
 * that, even after `join` had returned, never arrives.
 */
export const SUBSCRIBED_EVENT = 'pusher:subscription_succeeded';

/** A handler may name the body that it expects: `listen('.row.updated', (row: UpdatedRow) => …)`. */
export interface PrivateChannel {
  listen<Body>(event: string, handler: (body: Body) => void): PrivateChannel;
  stopListening<Body>(event: string, handler: (body: Body) => void): PrivateChannel;
  /** Hears the site's notifications to the person. */
  notification<Body>(handler: (body: Body) => void): PrivateChannel;
}

/** What the protocol tells about a client event: `user_id` is the member who sent it. */
export interface WhisperEnvelope {
  user_id?: string;
}

export interface PresenceChannel {
  listen<Body>(event: string, handler: (body: Body) => void): PresenceChannel;
  stopListening<Body>(event: string, handler: (body: Body) => void): PresenceChannel;
  notification<Body>(handler: (body: Body) => void): PresenceChannel;
  /** Hands over everybody present at each subscription, so again after a reconnect. */
  here<Member>(handler: (members: Member[]) => void): PresenceChannel;
  joining<Member>(handler: (member: Member) => void): PresenceChannel;
  leaving<Member>(handler: (member: Member) => void): PresenceChannel;
  /** Sends an event to the other members, its name without the protocol's "client-". */
  whisper(event: string, body: unknown): PresenceChannel;
  listenForWhisper<Body>(
    event: string,
    handler: (body: Body, envelope: WhisperEnvelope) => void,
  ): PresenceChannel;
}

/** Opens the page's one connection when somebody first asks for it. */
export interface SocketHolder {
  /** The socket when one is made. Starts opening, and reports no failure. */
  get(): CollabSocket | null;
  /** Starts opening, or joins the attempt under way, and rejects when it fails. */
  ready(): Promise<CollabSocket>;
  /** The socket when one is made. Opens nothing. */
  current(): CollabSocket | null;
  /** For the holder's owner alone: leaving a channel never closes the socket. */
  close(): void;
}
