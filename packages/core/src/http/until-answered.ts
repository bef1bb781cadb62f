import { doublingWaitMs } from '../time/doubling-wait';
import { systemTimers, type Timers } from '../time/timers';
import { responseWasLost } from './request-failures';

export interface UntilAnsweredOptions {
  tries?: number;
  timers?: Pick<Timers, 'after'>;
  /** Once it is aborted, nothing is sent again. */
  signal?: AbortSignal;
  /** The next try follows without a pause, since a person waits for it. */
  atOnce?: boolean;
}

/** For a form that waits: if the site stays silent twice, the person is told. */
export const ONCE_MORE: UntilAnsweredOptions = { tries: 2, atOnce: true };

/**
 * Sends a request again when its response was lost. Only for a request that the site carries out once however often it
 * comes, such as a create with a `client_key`.
 */
export async function untilAnswered<Answer>(
  request: () => Promise<Answer>,
  { tries = 4, timers = systemTimers, signal, atOnce = false }: UntilAnsweredOptions = {},
): Promise<Answer> {
  for (let failures = 1; ; failures += 1) {
    try {
      return await request();
    } catch (error) {
      if (failures >= tries || signal?.aborted || !responseWasLost(error)) throw error;
    }
    if (atOnce) continue;
    await new Promise<void>((resolve) => void timers.after(doublingWaitMs(failures), resolve));
  }
}
