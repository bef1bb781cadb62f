/*
 * Carries requests, answers and events as text between the bridge scripts and the main process.
 * `ask` numbers each request and keeps a callback under that number; the answer with the same
 * number settles the promise and drops the entry. Messages without `answered` go by channel to the
 * listeners that `on` registered. Long texts may arrive in pieces, which `receive` gathers until
 * one comes that does not go on.
 */
import { type BridgeWire, valueOfBridgeAnswer } from '../../shared/bridge-wire';
import { WIRE_IN, WIRE_OUT } from '../../shared/stand-in/desk';
import { messageOfText, textOfMessage } from '../../shared/stand-in/message-text';
import type { MainMessage, PageMessage } from '../../shared/stand-in/wire-message';

/**
 * Connects the bridge scripts with the main process in the stand-in. Messages are text, sent through two functions of
 * the browser.
 */
export function createPageWire(platform: string): BridgeWire {
  const globals = globalThis as unknown as Record<string, unknown>;
  const sendText = globals[WIRE_OUT] as (text: string) => void;
  // The sending function is taken off the global object, so a second call in the same page would
  // find none.
  delete globals[WIRE_OUT];

  const waiting = new Map<number, (message: Extract<MainMessage, { answered: number }>) => void>();
  const listeners = new Map<string, Set<(value: unknown) => void>>();
  let lastAsk = 0;
  let pieces: string[] = [];

  const send = (message: PageMessage) => sendText(textOfMessage(message));

  function receive(piece: string, goesOn = false): void {
    pieces.push(piece);
    if (goesOn) return;
    const text = pieces.join('');
    pieces = [];

    const message = messageOfText(text) as MainMessage;
    if ('answered' in message) {
      waiting.get(message.answered)?.(message);
      waiting.delete(message.answered);
      return;
    }
    // Loops over a copy, so a listener that subscribes or unsubscribes during delivery does not
    // change who gets this message.
    for (const listener of [...(listeners.get(message.channel) ?? [])]) {
      try {
        listener(message.value);
      } catch (error) {
        reportError(error);
      }
    }
  }
  Object.defineProperty(globalThis, WIRE_IN, { value: receive });

  return {
    platform,
    ask(channel, value) {
      return new Promise((resolve, reject) => {
        lastAsk += 1;
        send({ ask: lastAsk, channel, value });
        waiting.set(lastAsk, ({ answer }) => {
          try {
            resolve(valueOfBridgeAnswer(answer));
          } catch (error) {
            reject(error as Error);
          }
        });
      });
    },
    tell: (channel, value) => send({ channel, value }),
    on(channel, listener) {
      const ofChannel = listeners.get(channel) ?? new Set();
      listeners.set(channel, ofChannel);
      // The wrapper makes each subscription distinct: a function registered twice is called twice,
      // and each returned function removes just its own entry.
      const own = (value: unknown) => listener(value);
      ofChannel.add(own);
      return () => void ofChannel.delete(own);
    },
    expose(name, object) {
      Object.defineProperty(globalThis, name, { value: frozen(object), enumerable: true });
    },
  };
}

function frozen(value: object): object {
  for (const member of Object.values(value)) {
    if (typeof member === 'object' && member !== null) frozen(member as object);
  }
  return Object.freeze(value);
}
