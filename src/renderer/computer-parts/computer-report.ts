/*
 * Sends reports in a series that whileLastUsed starts and stops. Within a series, the next report
 * is planned only when the previous one has ended, so two never overlap. Each series has its own
 * stop flag and timer, while the listeners and the refusal of this build are shared by all series
 * of one ComputerReport.
 */
import type { HttpClient } from '@velmora/core/http/http-client';
import { failureOf } from '@velmora/core/http/request-failures';
import { createListeners } from '@velmora/core/async/listeners';
import type { Timers } from '@velmora/core/time/timers';
import { reportComputer } from '@velmora/core/work-folder/computer-requests';
import type { ClientPlatform } from '../../shared/client-platform';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import type { Companion } from './companion';
import { type LastUsedWork, whileLastUsed } from './while-last-used';

export interface ComputerReport {
  companion: Companion;
  /** Calls the listener after each report that the site has accepted. Returns the function that unsubscribes it. */
  onReported(listener: () => void): () => void;
}

export interface ComputerReportParts {
  computer: VelmoraDesktop['computer'];
  programWindows: LastUsedWork['programWindows'];
  platform: ClientPlatform;
  timers: Pick<Timers, 'after'>;
}

/** The wait after a failed report, and after one for which the site sets no time. */
const RETRY_SECONDS = 60;
const UPDATE_REQUIRED = 426;

/** Reports regularly to the site that this Computer is available, and what it can do. */
export function createComputerReport(parts: ComputerReportParts): ComputerReport {
  const { computer, programWindows, platform, timers } = parts;
  const reported = createListeners();
  // Kept outside startReporting, because a new series must not ask again after the site has
  // refused this build.
  let isUpdateRequired = false;

  function startReporting(http: HttpClient): () => void {
    let isStopped = false;
    let cancelNext = () => {};

    function reportAfter(seconds: number): void {
      // A report can end after its series was stopped. By then cancelNext has already run, so a
      // timer set now would go on reporting next to a newer series.
      if (!isStopped) cancelNext = timers.after(seconds * 1000, () => void report());
    }

    async function report(): Promise<void> {
      if (isUpdateRequired) return;
      try {
        const { reportAgainIn = 0 } = await reportComputer(http, await computer.describe(), platform);
        // With 30 the next report comes in 30 seconds. With 0, -5 or no value it comes in 60,
        // because a wait of zero would send reports without a break.
        reportAfter(Number.isFinite(reportAgainIn) && reportAgainIn > 0 ? reportAgainIn : RETRY_SECONDS);
        if (!isStopped) reported.tell();
      } catch (error) {
        if (failureOf(error)?.status === UPDATE_REQUIRED) {
          isUpdateRequired = true;
          // Nothing is planned here, so the series ends.
          return;
        }
        warn('the report failed', error);
        reportAfter(RETRY_SECONDS);
      }
    }

    void report();
    return () => {
      isStopped = true;
      cancelNext();
    };
  }

  return {
    companion: ({ http }) =>
      whileLastUsed({
        programWindows,
        start: () => startReporting(http),
        onFailure: (error) => warn('the window did not answer', error),
      }),
    onReported: (listener) =>
      reported.on(() => {
        // A listener's error must not reach the `catch` in `report`. There it would count as a
        // failed report and plan a second timer beside the one already set, and cancelNext could
        // cancel only the later one.
        try {
          listener();
        } catch (error) {
          warn('a listener failed', error);
        }
      }),
  };
}

const warn = (line: string, error: unknown) => console.warn(`[ComputerReport] ${line}`, error);
