/*
 * Matches commands with their answers and passes events to listeners, for many sessions that share
 * one pair of pipes. A command gets a number and waits in a map until a message with that number
 * settles it; a message without a number is an event for its session's listeners. When a session
 * ends, its waiting commands are rejected, and when the reading pipe closes, those of all sessions
 * are.
 */
import type { Readable, Writable } from 'node:stream';
import { type DevToolsMessage, readMessages, writeCommand } from '../../devtools-pipe';

/** The DevTools protocol, over the two pipes with which the browser was started. */
export interface Protocol {
  /** The session of the browser itself. */
  readonly browser: Session;
  /** Returns the session of one page or worker, which is the same object for the same id. */
  session(id: string): Session;
  /** Ends a session. Its unanswered commands fail. */
  endSession(id: string): void;
  /** Settles when the browser has ended. */
  readonly ended: Promise<void>;
}

export interface Session {
  readonly id: string | undefined;
  send<Result = unknown>(method: string, params?: object): Promise<Result>;
  on<Params>(event: string, listener: (params: Params) => void): () => void;
}

interface Waiting {
  sessionId: string | undefined;
  method: string;
  resolve: (result: unknown) => void;
  reject: (error: Error) => void;
}

/** Thrown for a command to a page that no longer exists. */
export class SessionGone extends Error {}

export function createProtocol(toBrowser: Writable, fromBrowser: Readable): Protocol {
  const waiting = new Map<number, Waiting>();
  const sessions = new Map<string | undefined, ReturnType<typeof createSession>>();
  let lastId = 0;
  let hasEnded = false;

  function createSession(sessionId: string | undefined) {
    const listeners = new Map<string, Set<(params: unknown) => void>>();
    const session: Session = {
      id: sessionId,
      send<Result>(method: string, params: object = {}) {
        return new Promise<Result>((resolve, reject) => {
          // Compares the object and not just the id: after endSession, the same id can get a new
          // session, and the old object must still refuse commands.
          if (hasEnded || sessions.get(sessionId)?.session !== session) {
            reject(new SessionGone(`${method}: the page is gone`));
            return;
          }
          lastId += 1;
          // Registered before the command is written, so that its answer finds an entry.
          waiting.set(lastId, { sessionId, method, resolve: resolve as Waiting['resolve'], reject });
          writeCommand(toBrowser, { id: lastId, method, params, sessionId });
        });
      },
      on<Params>(event: string, listener: (params: Params) => void) {
        const ofEvent = listeners.get(event) ?? new Set();
        listeners.set(event, ofEvent);
        // A new function for each registration, so a listener added twice is called twice, and
        // each returned function removes just its own registration.
        const own = (params: unknown) => listener(params as Params);
        ofEvent.add(own);
        return () => void ofEvent.delete(own);
      },
    };
    const handle = (event: string, params: unknown) => {
      // Goes through a copy, so listeners added or removed during an event take effect from the
      // next one.
      for (const listener of [...(listeners.get(event) ?? [])]) listener(params);
    };
    return { session, handle };
  }

  function sessionOf(id: string | undefined) {
    const known = sessions.get(id) ?? createSession(id);
    sessions.set(id, known);
    return known;
  }

  function failWaiting(concerns: (entry: Waiting) => boolean): void {
    for (const [id, entry] of waiting) {
      if (!concerns(entry)) continue;
      waiting.delete(id);
      entry.reject(new SessionGone(`${entry.method}: the page is gone`));
    }
  }

  function take(message: DevToolsMessage): void {
    if (message.id === undefined) {
      // Looks the session up without creating it, so events for unknown or ended sessions are
      // dropped.
      if (message.method) sessions.get(message.sessionId)?.handle(message.method, message.params);
      return;
    }
    // There is no entry if the command has already failed with its session; the late answer is
    // then ignored.
    const entry = waiting.get(message.id);
    waiting.delete(message.id);
    if (message.error) entry?.reject(new Error(`${entry.method}: ${message.error.message}`));
    else entry?.resolve(message.result);
  }

  const ended = new Promise<void>((resolve) => {
    fromBrowser.once('close', () => {
      // From here on, send rejects at once, since a new command would wait forever.
      hasEnded = true;
      failWaiting(() => true);
      resolve();
    });
  });
  // A failure of either pipe destroys the reading one, whose close event then does all the
  // cleaning up.
  toBrowser.on('error', () => fromBrowser.destroy());
  fromBrowser.on('error', () => fromBrowser.destroy());
  readMessages(fromBrowser, (messages) => messages.forEach(take));

  return {
    browser: sessionOf(undefined).session,
    session: (id) => sessionOf(id).session,
    endSession(id) {
      sessions.delete(id);
      failWaiting((entry) => entry.sessionId === id);
    },
    ended,
  };
}
