import { logError } from '@velmora/core/http/log-error';
import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { unsentEdits, type UnsavedWorkList } from '@velmora/core/workspace/unsaved-work';
import { isRetryable } from '@velmora/core/http/is-retryable';

export interface BackgroundSend {
  /** Identifies what is saved, such as the body of a page. Requests with the same name are sent one after another. */
  queueName: string;
  send(): Promise<unknown>;
  /** True for a complete value, such as a title, which need not be sent if there is a newer one. */
  replaceable?: boolean;
  /** The text that is being sent, so that it can be shown if the same item is opened again before it was saved. */
  text?: string;
  /** Called if the site refuses for good. The text is lost unless the person is told. */
  onRefused?(error: unknown): void;
}

export type BackgroundSender = ReturnType<typeof createBackgroundSender>;

export interface BackgroundSenderParts {
  unsavedWork?: Pick<UnsavedWorkList, 'hold'>;
  signOutHasBegun(): boolean;
  timers?: Pick<Timers, 'after'>;
}

interface SendQueue {
  sends: BackgroundSend[];
  onTried: (() => void)[];
  inFlight?: { send: BackgroundSend; ended: Promise<boolean> };
  /** Ends the pause after a failed attempt. */
  tryNow?(): void;
}

/**
 * Sends what could not be sent before its screen was closed. There is one for each window. While something is unsent,
 * the person is asked before closing the window or signing out.
 */
export function createBackgroundSender({
  unsavedWork = pageUnsavedWork,
  signOutHasBegun,
  timers = systemTimers,
}: BackgroundSenderParts) {
  const queues = new Map<string, SendQueue>();
  let isCleared = false;
  const hasSignedOut = () => isCleared || signOutHasBegun();

  const hasUnsent = () => !hasSignedOut() && [...queues.values()].some(({ sends }) => sends.length > 0);
  unsavedWork.hold({
    ...unsentEdits(hasUnsent, () => {
      isCleared = true;
      for (const queue of queues.values()) queue.sends = [];
    }),
    store: (leave) => leave === 'sign-out' && Promise.all([...queues].map(sentOrFailed)),
  });

  async function sentOrFailed([name, { inFlight }]: [string, SendQueue]): Promise<void> {
    if (await inFlight?.ended) await whenTried(name);
  }

  async function whenTried(name: string): Promise<void> {
    const queue = queues.get(name);
    if (!queue) return;
    const tried = new Promise<void>((resolve) => queue.onTried.push(resolve));
    queue.tryNow?.();
    await tried;
  }

  /** Returns false if the request must be repeated. */
  async function attempt(request: BackgroundSend): Promise<boolean> {
    try {
      await request.send();
      return true;
    } catch (error) {
      if (hasSignedOut()) return true;
      if (isRetryable(error)) return false;
      logError('The site refused a change that was sent later', request.queueName, error);
      request.onRefused?.(error);
      return true;
    }
  }

  async function drain(name: string, queue: SendQueue): Promise<void> {
    queues.set(name, queue);
    const tellTried = () => queue.onTried.splice(0).forEach((tell) => tell());
    let failuresInARow = 0;

    while (queue.sends[0] && !hasSignedOut()) {
      const send = queue.sends[0];
      const ended = attempt(send);
      queue.inFlight = { send, ended };
      if (await ended) {
        queue.sends = queue.sends.filter((each) => each !== send);
        failuresInARow = 0;
      } else {
        tellTried();
        await new Promise<void>((resolve) => {
          queue.tryNow = resolve;
          timers.after(doublingWaitMs(++failuresInARow), resolve);
        });
      }
    }

    queues.delete(name);
    tellTried();
  }

  const withoutReplaceable = ({ sends }: SendQueue) => sends.filter(({ replaceable }) => !replaceable);

  return {
    /**
     * Whether the person has signed out. Nothing is sent or kept then, because it would be sent in the name of the next
     * person.
     */
    hasSignedOut,

    /** Repeats the request until the site has accepted or finally refused it. */
    sendLater(send: BackgroundSend): void {
      const queue = queues.get(send.queueName);
      if (queue) queue.sends = [...(send.replaceable ? withoutReplaceable(queue) : queue.sends), send];
      else void drain(send.queueName, { sends: [send], onTried: [] });
    },

    /** Returns the `text` of each unsent request in the queue, from old to new. */
    textsOf: (name: string) => queues.get(name)?.sends.flatMap(({ text }) => text ?? []) ?? [],

    holdsReplaceable: (name: string) =>
      queues.get(name)?.sends.some(({ replaceable }) => replaceable) === true,

    /** Tries again at once if the last attempt has failed. Resolves when the queue is empty, or when an attempt fails. */
    whenTried,

    /** Must be called before a newer value is saved directly. Resolves when no older value can arrive after it. */
    async supersede(name: string): Promise<void> {
      const queue = queues.get(name);
      if (!queue) return;
      queue.sends = withoutReplaceable(queue);
      if (queue.inFlight?.send.replaceable) await queue.inFlight.ended;
    },
  };
}
