import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { unsentEdits, type UnsavedWorkList } from '@velmora/core/workspace/unsaved-work';
import { passesLater } from '@velmora/core/http/passes-later';

export interface OwedSend {
  /** Names what is saved, such as one page's body. The sends of a lane go one after another, in their order. */
  lane: string;
  send(): Promise<unknown>;
  /** True for a whole value, such as a title, that a newer one makes needless. */
  replaceable?: boolean;
  /** What is sent, for a screen that opens the same thing again before it has arrived. */
  text?: string;
  /** The site refused it for good, so it is lost unless the person is told. */
  onRefused?(error: unknown): void;
}

export interface OwedSends {
  /** Sends until the site has taken it, or refused it for good. */
  owe(send: OwedSend): void;
  /** The `text` of each send that the lane still holds, oldest first. */
  textsOf(lane: string): string[];
  holdsReplaceable(lane: string): boolean;
  /** Settles when the lane is empty, or its next try has failed. */
  whenTried(lane: string): Promise<void>;
  /** Call it before saving a newer value directly. Settles when no older value can arrive after that one. */
  supersede(lane: string): Promise<void>;
  /** True once the sign-in has ended. Nothing is sent or kept then: it must never go out under the next person's name. */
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
  inTheAir?: { send: OwedSend; ended: Promise<unknown> };
}

/** The window's one sender of what a closed screen could not deliver. While it holds any, closing the window or signing out asks first. */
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

  /** Returns false when the send must be tried again. */
  async function attempt(owed: OwedSend): Promise<boolean> {
    try {
      await owed.send();
      return true;
    } catch (error) {
      if (isGivenUp()) return true;
      if (passesLater(error)) return false;
      console.error('The site refused a change that was left unsent', owed.lane, error);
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
      lane.inTheAir = { send, ended };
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
      if (lane.inTheAir?.send.replaceable) await lane.inTheAir.ended;
    },
  };
}
