import { mayHaveBeenDone, OfflineError } from '@velmora/core/http/request-failures';
import { firstPause } from '@velmora/core/http/retry-pauses';
import { systemTimers } from '@velmora/core/time/timers';

/** The pause between two tries while the site cannot be reached, as a multiple of the first pause of a request. */
const OFFLINE_PAUSE = 8;

export interface OrderedSend<Sent = void> {
  clientId: string;
  /** Whether the message was sent before. It then goes before all that wait, because they were written later. */
  isAgain: boolean;
  /** `hold` tells whether the message has to wait for longer than a moment, and those behind it too. */
  send(hold: (isHeld: boolean) => void): Promise<Sent>;
  /** Tells whether the message has to wait for longer than a moment. */
  onHeld(isHeld: boolean): void;
}

interface Queue {
  waiting: (Omit<OrderedSend, 'send'> & { send(): Promise<void> })[];
  isSending: boolean;
  /** Whether the message that is being sent has to wait for longer than a moment. */
  isHeld: boolean;
  /** The `clientId`s of messages of which nobody knows whether they have arrived. They hold back what waits. */
  unsettled: Set<string>;
}

export type SendOrder = ReturnType<typeof createSendOrder>;

/**
 * Sends the messages of each place one after another, because a message gets its time when it arrives at the site. If nobody
 * knows whether one has arrived, those behind it wait until that is settled, or until the person writes something new there.
 * That message itself is only sent again when the person asks for it.
 */
export function createSendOrder() {
  const queues = new Map<string, Queue>();

  function tellWaiting({ waiting, unsettled, isHeld }: Queue): void {
    for (const { onHeld } of waiting) onHeld(isHeld || unsettled.size > 0);
  }

  async function sendWaiting(queue: Queue): Promise<void> {
    const { waiting, unsettled } = queue;
    tellWaiting(queue);
    if (queue.isSending) return;
    queue.isSending = true;
    while (waiting[0] && (waiting[0].isAgain || unsettled.size === 0)) await waiting.shift()!.send();
    queue.isSending = false;
    tellWaiting(queue);
  }

  return {
    /** The place is a conversation or a thread. */
    send<Sent>(place: string, { clientId, isAgain, send, onHeld }: OrderedSend<Sent>): Promise<Sent> {
      const queue = queues.get(place) ?? {
        waiting: [],
        isSending: false,
        isHeld: false,
        unsettled: new Set(),
      };
      queues.set(place, queue);
      const { waiting, unsettled } = queue;
      if (isAgain) unsettled.delete(clientId);
      else unsettled.clear();

      return new Promise<Sent>((resolve, reject) => {
        function hold(isHeld: boolean): void {
          queue.isHeld = isHeld;
          onHeld(isHeld);
          tellWaiting(queue);
        }
        async function sendInTurn(): Promise<void> {
          for (;;) {
            try {
              resolve(await send(hold));
            } catch (error) {
              if (error instanceof OfflineError) {
                // It has not left the device, so it goes out when the connection is back, however long that takes.
                hold(true);
                // Without a connection, a request fails at once.
                await new Promise<void>((go) => void systemTimers.after(OFFLINE_PAUSE * firstPause.ms, go));
                continue;
              }
              if (mayHaveBeenDone(error)) unsettled.add(clientId);
              reject(error);
            }
            return hold(false);
          }
        }
        const firstNew = isAgain ? waiting.findIndex((each) => !each.isAgain) : -1;
        waiting.splice(firstNew < 0 ? waiting.length : firstNew, 0, {
          clientId,
          isAgain,
          send: sendInTurn,
          onHeld,
        });
        void sendWaiting(queue);
      });
    },

    /** Must be called when it turns out that the message has arrived, or when the person takes it back. */
    settle(clientId: string): void {
      for (const queue of queues.values()) if (queue.unsettled.delete(clientId)) void sendWaiting(queue);
    },
  };
}
