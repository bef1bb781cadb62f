import type { Readable, Writable } from 'node:stream';
import { createListeners, type Listeners } from '@velmora/core/async/listeners';
import { type DevToolsMessage, readMessages, writeCommand } from '../../devtools-pipe';

/** The DevTools Protocol of one run of Chrome. */
export interface CdpConnection {
  /** Has no time limit: it waits until Chrome responds, the session is detached or the connection ends. */
  send<Result = unknown>(method: string, params?: object, sessionId?: string): Promise<Result>;
  on<Params>(method: string, listener: (params: Params, sessionId: string | undefined) => void): () => void;
  /** The listener is called once, immediately if the connection has already ended. */
  onClose(listener: () => void): () => void;
  isClosed(): boolean;
}

/** Chrome responded with an error, as opposed to not responding at all. */
export class ChromeRefusal extends Error {}

/** For `catch`: a refusal becomes null, while a stopped request or a lost page still fails. */
export function nullIfRefused(error: unknown): null {
  if (error instanceof ChromeRefusal) return null;
  throw error;
}

/**
 * The event of a held request contains all that the page sends with it, twice. Decoding that again and again would
 * block the main process. Chrome continues such a request when requests are no longer held.
 */
const MOST_EVENT_BYTES = 8 * 1024 * 1024;
/** Enough for a page with some hundred thousand elements. The main process needs seconds to read that much. */
const MOST_RESPONSE_BYTES = 64 * 1024 * 1024;

const CLOSED = 'The connection to Chrome closed.';

interface WaitingCommand {
  sessionId: string | undefined;
  resolve(result: unknown): void;
  reject(error: Error): void;
}

/**
 * Messages are handled in the order Chrome wrote them, and the code that awaits a response runs before the next one:
 *
 *     one read:   [response to Page.navigate] [Page.frameNavigated] [Page.frameStoppedLoading]
 *     this turn:   ^ resolves the command      ^ these wait in the inbox for a later turn of the event loop
 */
export function createCdpConnection(toChrome: Writable, fromChrome: Readable): CdpConnection {
  const waiting = new Map<number, WaitingCommand>();
  const eventListeners = new Map<string, Listeners<[unknown, string | undefined]>>();
  const closeListeners = createListeners();
  const inbox: DevToolsMessage[] = [];
  let state: 'open' | 'pipe-ended' | 'closed' = 'open';
  let waitsForLaterTurn = false;
  let lastId = 0;

  function handleInbox(): void {
    if (waitsForLaterTurn) return;
    for (let message = inbox.shift(); message; message = inbox.shift()) {
      if (message.id === undefined) handleEvent(message);
      else if (settleCommand(message.id, message) && inbox.length > 0) {
        waitsForLaterTurn = true;
        setImmediate(() => {
          waitsForLaterTurn = false;
          handleInbox();
        });
        return;
      }
    }
    if (state !== 'pipe-ended') return;
    state = 'closed';
    failWaiting(() => true, CLOSED);
    closeListeners.tell();
  }

  function settleCommand(id: number, { result, error }: DevToolsMessage): boolean {
    const command = waiting.get(id);
    waiting.delete(id);
    if (error) command?.reject(new ChromeRefusal(error.message || 'Chrome refused it.'));
    else command?.resolve(result ?? {});
    return command !== undefined;
  }

  function handleEvent({ method, params, sessionId }: DevToolsMessage): void {
    if (method) eventListeners.get(method)?.tell(params ?? {}, sessionId);
  }

  function failWaiting(concerns: (command: WaitingCommand) => boolean, words: string): void {
    for (const [id, command] of waiting) {
      if (!concerns(command)) continue;
      waiting.delete(id);
      command.reject(new Error(words));
    }
  }

  function pipeEnded(): void {
    if (state !== 'open') return;
    state = 'pipe-ended';
    handleInbox();
  }

  const connection: CdpConnection = {
    send<Result>(method: string, params: object = {}, sessionId?: string) {
      return new Promise<Result>((resolve, reject) => {
        if (state === 'closed') throw new Error(CLOSED);
        const id = ++lastId;
        waiting.set(id, { sessionId, resolve, reject });
        writeCommand(toChrome, { id, method, params, sessionId });
      });
    },
    on<Params>(method: string, listener: (params: Params, sessionId: string | undefined) => void) {
      const listeners = eventListeners.get(method) ?? createListeners();
      eventListeners.set(method, listeners);
      return listeners.on((params, sessionId) => {
        try {
          listener(params as Params, sessionId);
        } catch (error) {
          console.warn(`[BuiltInBrowser] a listener of ${method} failed`, error);
        }
      });
    },
    onClose(listener) {
      if (state !== 'closed') return closeListeners.on(listener);
      listener();
      return () => {};
    },
    isClosed: () => state === 'closed',
  };

  // Chrome never responds to the commands that a session still had open when it was detached.
  connection.on<{ sessionId: string }>('Target.detachedFromTarget', ({ sessionId }) =>
    failWaiting((command) => command.sessionId === sessionId, 'The tab is gone.'),
  );
  const takeAll = (messages: DevToolsMessage[]) => {
    inbox.push(...messages);
    handleInbox();
  };
  readMessages(fromChrome, takeAll, {
    mostEventBytes: MOST_EVENT_BYTES,
    mostResponseBytes: MOST_RESPONSE_BYTES,
  });
  toChrome.on('error', pipeEnded).on('close', pipeEnded);
  fromChrome.on('error', pipeEnded).on('close', pipeEnded).on('end', pipeEnded);
  return connection;
}
