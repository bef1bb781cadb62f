import type { RecordingBarShown } from '../../../shared/recording-bar-shown';
import { RECORDING_BAR_CHANNELS } from '../../../shared/recording-channels';
import type { Bounds, ShellBridge, ShellWindow } from '../../desktop-shell/desktop-shell';
import type { RunningRow } from './held-recording';

export const RECORDING_BAR_SIZE = { width: 460, height: 44 };
const GAP_ABOVE = 8;

/** The small window that shows that a recording is running, and lets the person stop it. */
export interface RecordingBar {
  /** Must be called when a recording has begun or ended. Shows the first one that is running. */
  follow(running: readonly RunningRow[]): void;
  mediaSourceIds(): string[];
  /** Closes the window. The next recording creates a new one. */
  close(): void;
}

export interface RecordingBarParts {
  makeWindow(): ShellWindow;
  readonly address: string;
  /** Returns the work area of the primary display for null, and for a display that no longer exists. */
  workAreaOf(displayId: number | null): Bounds;
  readonly ipc: Pick<ShellBridge, 'listen'>;
  onStop(owner: string, subtask: string): void;
}

export function createRecordingBar(parts: RecordingBarParts): RecordingBar {
  const { makeWindow, address, workAreaOf, ipc, onStop } = parts;
  let bar: { window: ShellWindow; loaded: Promise<void> } | undefined;
  let shown: RunningRow | undefined;

  const openBar = () => (bar?.window.isDestroyed() ? undefined : bar);

  function makeBar(): NonNullable<typeof bar> {
    const window = makeWindow();
    window.setContentProtection(true);
    // After a crash, an empty window that stays on top would only cover the screen.
    window.page.onProcessGone(destroyBar);
    return { window, loaded: window.page.load(address) };
  }

  const destroyBar = () => openBar()?.window.destroy();

  async function show(row: RunningRow): Promise<void> {
    bar = openBar() ?? makeBar();
    const { window, loaded } = bar;
    await loaded;
    if (shown !== row || window.isDestroyed()) return;

    const { source: label, startedAt, mostSeconds } = row;
    window.page.send(RECORDING_BAR_CHANNELS.show, {
      label,
      startedAt,
      mostSeconds,
    } satisfies RecordingBarShown);
    window.setBounds(topCentreOf(workAreaOf(row.displayId)));
    window.showWithoutFocus();
  }

  ipc.listen(RECORDING_BAR_CHANNELS.stop, (_, { page }) => {
    if (shown && page === bar?.window.page) onStop(shown.owner, shown.subtask);
  });

  return {
    follow([row]) {
      if (row && shown && keyOf(row) === keyOf(shown)) return;
      shown = row;
      if (!row) {
        if (openBar()?.window.isVisible()) bar?.window.hide();
        return;
      }
      show(row).catch((error: unknown) => {
        if (shown === row) console.warn('[ScreenRecordings] the bar was not shown', error);
        destroyBar();
      });
    },
    mediaSourceIds() {
      const window = openBar()?.window;
      return window ? [window.captureId()] : [];
    },
    close() {
      shown = undefined;
      destroyBar();
    },
  };
}

const keyOf = ({ owner, subtask, startedAt }: RunningRow) => JSON.stringify([owner, subtask, startedAt]);

function topCentreOf(area: Bounds): Bounds {
  const width = Math.min(area.width, RECORDING_BAR_SIZE.width);
  const x = Math.round(area.x + (area.width - width) / 2);
  return { x, y: area.y + GAP_ABOVE, width, height: RECORDING_BAR_SIZE.height };
}
