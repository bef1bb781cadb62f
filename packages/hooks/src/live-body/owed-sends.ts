import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { unsentEdits, type UnsavedWorkList } from '@velmora/core/workspace/unsaved-work';
import { passesLater } from '@velmora/core/http/passes-later';

export interface OwedSend {
  /** Identifies what is saved, such as the body of a page. Requests with the same lane are sent one after another. */
  lane: string;
  send(): Promise<unknown>;
  /** True for a complete value, such as a title, which need not be sent if there is a newer one. */
  replaceable?: boolean;
  /** The text that is being sent, so that it can be shown if the same item is opened again before it was saved. */
  text?: string;
  /** Called if the site refuses for good. The text is lost unless the person is told. */
  onRefused?(error: unknown): void;
}

export interface OwedSends {
  /** Repeats the request until the site has accepted or finally refused it. */
  owe(send: OwedSend): void;
  /** Returns the `text` of each unsent request in the lane, from old to new. */
  textsOf(lane: string): string[];
  holdsReplaceable(lane: string): boolean;
  /** Resolves when the lane is empty, or when its next attempt has failed. */
  whenTried(lane: string): Promise<void>;
  /** Must be called before a newer value is saved directly. Resolves when no older value can arrive after it. */
  supersede(lane: string): Promise<void>;
  /**
   * Whether the person has signed out. Nothing is sent or kept then, because it would be sent in the name of the next
   * person.
   */
  isGivenUp(): boolean;
}

export interface OwedSendsParts {
  unsavedWork?: Pick<UnsavedWorkList, 'hold'>;
  signOutHasBegun(): boolean;
  timers?: Pick<Timers, 'after'>;
}

interface Lane {
  sends: OwedSend[];
  onTried: (() => void)[];
  inFlight?: { send: OwedSend; ended: Promise<unknown> };
}

/**
 * Sends what could not be sent before its screen was closed. There is one for each window. While something is unsent,
 * the person is asked before closing the window or signing out.
 */
export function createOwedSends({
  unsavedWork = pageUnsavedWork,
  signOutHasBegun,
  timers = systemTimers,
}: OwedSendsParts): OwedSends {
  const lanes = new Map<string, Lane>();
  let isForgotten = false;
  const isGivenUp = () => isForgotten || signOutHasBegun();

  const owesAny = () => !isGivenUp() && [...lanes.values()].some(({ sends }) => sends.length > 0);
  unsavedWork.hold(
    unsentEdits(owesAny, () => {
      isForgotten = true;
      for (const lane of lanes.values()) lane.sends = [];
    }),
  );

  /** Returns false if the request must be repeated. */
  async function attempt(owed: OwedSend): Promise<boolean> {
    try {
      await owed.send();
      return true;
    } catch (error) {
      if (isGivenUp()) return true;
      if (passesLater(error)) return false;
      console.error('The site refused a change that was sent later', owed.lane, error);
      owed.onRefused?.(error);
      return true;
    }
  }

  async function drain(name: string, lane: Lane): Promise<void> {
    lanes.set(name, lane);
    const tellTried = () => lane.onTried.splice(0).forEach((tell) => tell());
    let failuresInARow = 0;

    while (lane.sends[0] && !isGivenUp()) {
      const send = lane.sends[0];
      const ended = attempt(send);
      lane.inFlight = { send, ended };
      if (await ended) {
        lane.sends = lane.sends.filter((each) => each !== send);
        failuresInARow = 0;
      } else {
        tellTried();
        await new Promise<void>((resolve) => timers.after(doublingWaitMs(++failuresInARow), resolve));
      }
    }

    lanes.delete(name);
    tellTried();
  }

  const withoutReplaceable = ({ sends }: Lane) => sends.filter(({ replaceable }) => !replaceable);

  return {
    isGivenUp,

    owe(send) {
      const lane = lanes.get(send.lane);
      if (lane) lane.sends = [...(send.replaceable ? withoutReplaceable(lane) : lane.sends), send];
      else void drain(send.lane, { sends: [send], onTried: [] });
    },

    textsOf: (name) => lanes.get(name)?.sends.flatMap(({ text }) => text ?? []) ?? [],

    holdsReplaceable: (name) => lanes.get(name)?.sends.some(({ replaceable }) => replaceable) === true,

    async whenTried(name) {
      const lane = lanes.get(name);
      if (lane) await new Promise<void>((resolve) => lane.onTried.push(resolve));
    },

    async supersede(name) {
      const lane = lanes.get(name);
      if (!lane) return;
      lane.sends = withoutReplaceable(lane);
      if (lane.inFlight?.send.replaceable) await lane.inFlight.ended;
    },
  };
}
