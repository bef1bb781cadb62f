import type { Timers } from '@velmora/core/time/timers';
import { isRecord } from '../../../shared/is-record';
import type { RecorderSettings } from '../../../shared/recorder-settings';
import { RECORDER_CHANNELS } from '../../../shared/recording-channels';
import type { ShellBridge, ShellPage, ShellWindow } from '../../desktop-shell/desktop-shell';

/** How long a start waits at most until its page has loaded and records. */
export const RECORDER_START_WAIT_MS = 15_000;

/**
 * Manages hidden windows whose pages each record one source. A page is needed because only pages can use the
 * browser's video encoder.
 */
export interface RecorderWindows {
  make(events: RecorderEvents): RecorderWindow;
  /** The capture ids of the open recorder windows. */
  mediaSourceIds(): string[];
}

export interface RecorderEvents {
  chunk(bytes: Uint8Array): void;
  /** Called once, after the last piece or when the page or its window is gone. */
  ended(): void;
}

export interface RecorderWindow {
  /** Resolves to whether the page records. Never fails. */
  start(settings: RecorderSettings): Promise<boolean>;
  /** Asks the page to stop and to send its last piece. */
  stop(): void;
  close(): void;
}

export interface RecorderWindowsParts {
  makeWindow(): ShellWindow;
  readonly ipc: Pick<ShellBridge, 'listen'>;
  readonly address: string;
  readonly timers: Pick<Timers, 'after'>;
}

interface LiveWindow {
  readonly window: ShellWindow;
  readonly events: RecorderEvents;
  /** Only set while a start is waiting. */
  answer?: ((records: boolean) => void) | undefined;
  hasEnded: boolean;
}

export function createRecorderWindows({
  makeWindow,
  ipc,
  address,
  timers,
}: RecorderWindowsParts): RecorderWindows {
  const live = new Map<ShellPage, LiveWindow>();

  /** Messages of other pages on these channels are ignored. */
  const listen = (channel: string, listener: (from: LiveWindow, value: unknown) => void) =>
    ipc.listen(channel, (value, { page }) => {
      const from = live.get(page);
      if (from && !from.hasEnded) listener(from, value);
    });

  listen(RECORDER_CHANNELS.started, (from, value) => from.answer?.(isRecord(value) && value.ok === true));
  listen(RECORDER_CHANNELS.ended, end);
  listen(RECORDER_CHANNELS.chunk, (from, value) => {
    const bytes = bytesOf(value);
    if (bytes) from.events.chunk(bytes);
  });

  return {
    make(events) {
      const window = makeWindow();
      const { page } = window;
      const own: LiveWindow = { window, events, hasEnded: false };
      live.set(page, own);
      page.onProcessGone(() => end(own));
      window.onClosed(() => {
        live.delete(page);
        end(own);
      });

      async function askToRecord(settings: RecorderSettings): Promise<void> {
        await page.load(address);
        await page.captureNext(settings.sourceId);
        if (own.answer) page.send(RECORDER_CHANNELS.start, settings);
      }

      return {
        start: (settings) =>
          new Promise((resolve) => {
            if (own.hasEnded) return resolve(false);
            const cancelWait = timers.after(RECORDER_START_WAIT_MS, () => own.answer?.(false));
            own.answer = (records) => {
              own.answer = undefined;
              cancelWait();
              resolve(records);
            };
            askToRecord(settings).catch(() => own.answer?.(false));
          }),
        stop: () => page.send(RECORDER_CHANNELS.stop),
        close() {
          // A page that hangs would not respond to a close, and would continue to capture the screen.
          if (!window.isDestroyed()) window.destroy();
        },
      };
    },
    mediaSourceIds: () =>
      [...live.values()].flatMap(({ window }) => (window.isDestroyed() ? [] : window.captureId())),
  };
}

function end(window: LiveWindow): void {
  window.answer?.(false);
  if (window.hasEnded) return;
  window.hasEnded = true;
  window.events.ended();
}

function bytesOf(value: unknown): Uint8Array | null {
  if (value instanceof ArrayBuffer) return new Uint8Array(value);
  return value instanceof Uint8Array ? value : null;
}
