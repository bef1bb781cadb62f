import type { SettledFormulaCheck } from '@velmora/core/custom-table/formula/formula-check';
import type { FormulaCheckBody } from '@velmora/core/custom-table/formula/formula-endpoints';
import { checkFormula } from '@velmora/core/custom-table/formula/formula-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { retryWhileNeeded } from '@velmora/core/platform/retry-while-needed';
import type { Timers } from '@velmora/core/time/timers';
import { createTypingPause } from '@velmora/core/workspace/typing-pause';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { isRetryable } from '@velmora/core/http/is-retryable';

interface FormulaCheckState {
  /** The result of the last finished check. */
  settled: SettledFormulaCheck | null;
  /** Checks a formula after a pause in the typing. An earlier check is dropped. With null, nothing more is checked. */
  want(http: HttpClient, question: string | null): void;
}

export type FormulaCheckStore = StoreApi<FormulaCheckState>;

/** Used by clients that do not know whether they are online. */
const ALWAYS_ONLINE: Pick<Connectivity, 'isOnline' | 'subscribe'> = {
  isOnline: () => true,
  subscribe: () => () => {},
};

const PAUSE_MS = 500;

/**
 * Checks a formula on the site. If there is no response, the field list cannot be saved, so the check is repeated until
 * there is one.
 */
export function createFormulaCheckStore(
  connectivity: Pick<Connectivity, 'isOnline' | 'subscribe'> | null,
  timers?: Pick<Timers, 'after'>,
): FormulaCheckStore {
  const questions = createLatestGate();
  const pause = createTypingPause<() => void>((ask) => ask(), { waitMs: PAUSE_MS, timers });
  let stopAskingAgain = () => {};

  return createStore<FormulaCheckState>((set) => {
    /** Returns whether the check must be repeated later. */
    async function ask(http: HttpClient, question: string, isNewest: () => boolean): Promise<boolean> {
      const body = JSON.parse(question) as FormulaCheckBody;
      try {
        const answer = await checkFormula(http, body);
        if (isNewest()) set({ settled: { question, answer } });
        return false;
      } catch (error) {
        const mustRepeat = isRetryable(error);
        if (isNewest()) set({ settled: { question, answer: null, isRefused: !mustRepeat } });
        return mustRepeat;
      }
    }

    return {
      settled: null,
      want(http, question) {
        const isNewest = questions.begin();
        pause.stop();
        stopAskingAgain();
        if (question === null) return;
        const askNow = () => ask(http, question, isNewest);
        const askUntilAnswered = async () => {
          const mustRepeat = await askNow();
          if (mustRepeat && isNewest())
            stopAskingAgain = retryWhileNeeded(connectivity ?? ALWAYS_ONLINE, askNow, timers);
        };
        pause.typed(() => void askUntilAnswered());
      },
    };
  });
}
