/*
 * Connects the screen recordings to the desktop shell. Recorder windows made by the shell feed the
 * recordings, each change of the recordings goes to the bar, and a stop on the bar goes back to
 * the recordings as a stop by the person. The sources read the window ids from both the recorder
 * windows and the bar. A quit is held back while a recording is busy and is asked for again after
 * the stop.
 */
import { RECORDING_WORDS } from '@velmora/core/recording/recording-words';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { APP_ORIGIN } from '../../app-origin';
import type { DesktopShell, Prevent, WindowOptions } from '../../desktop-shell/desktop-shell';
import { createRecorderWindows } from './recorder-windows';
import { createRecordingBar, RECORDING_BAR_SIZE } from './recording-bar';
import type { RecordingFiles } from './recording-file';
import { createScreenRecordings, type ScreenRecordings } from './screen-recordings';
import { createScreenSources, type ScreenSources } from './screen-sources';

export interface ScreenRecording {
  readonly screenRecordings: ScreenRecordings;
  readonly screenSources: ScreenSources;
  /**
   * Must be called when the last Program Window has closed, because a hidden window would keep the program running.
   */
  closeWindows(): void;
}

const RECORDER_WINDOW_OPTIONS: WindowOptions = {
  title: '錄影',
  frame: 'none',
  unlisted: true,
  page: { bridgeScript: 'recorder', fullSpeedWhileHidden: true },
};

const RECORDING_BAR_OPTIONS: WindowOptions = {
  title: RECORDING_WORDS.bar,
  bounds: RECORDING_BAR_SIZE,
  frame: 'none',
  unlisted: true,
  onTop: true,
  fixedSize: true,
  clear: true,
  page: { bridgeScript: 'recording-bar' },
};

/** Sets up the recording. No window is opened before the first recording. */
export function startScreenRecording(
  shell: Pick<DesktopShell, 'program' | 'windows' | 'bridge' | 'screens'>,
  { timers = systemTimers, files }: { timers?: Timers; files?: RecordingFiles } = {},
): ScreenRecording {
  const { program, windows, bridge, screens } = shell;
  const recorderWindows = createRecorderWindows({
    // Runs only when a recorder window is needed, so setting up the recording opens nothing.
    makeWindow: () => windows.make(RECORDER_WINDOW_OPTIONS),
    address: `${APP_ORIGIN}/recorder.html`,
    ipc: bridge,
    timers,
  });
  const screenRecordings = createScreenRecordings({ makeWindow: recorderWindows.make, timers, files });

  function holdTheQuitWhileBusy(prevent: Prevent): void {
    // The quit() below asks again, and that second quit passes here because busy() is false once
    // the file is saved.
    if (!screenRecordings.busy()) return;
    prevent();
    void screenRecordings.stopAll('program_closed').finally(() => program.quit());
  }
  program.onQuitAsked(holdTheQuitWhileBusy);
  program.onLastMoment(holdTheQuitWhileBusy);

  const recordingBar = createRecordingBar({
    makeWindow: () => windows.make(RECORDING_BAR_OPTIONS),
    address: `${APP_ORIGIN}/recording-bar.html`,
    // The display may have been unplugged since the recording began, so an unknown id falls back
    // to the primary display.
    workAreaOf: (displayId) =>
      (screens.displays().find(({ id }) => id === displayId) ?? screens.primaryDisplay()).workArea,
    ipc: bridge,
    // Uses stopRunning and not stop, because stop would take the result out here and the agent's
    // own stop would then get 'no_recording'.
    onStop: (owner, subtask) => void screenRecordings.stopRunning(owner, subtask, 'person'),
  });
  // The bar gets one row while a recording runs and an empty list after its release.
  screenRecordings.onChange(recordingBar.follow);

  return {
    screenRecordings,
    screenSources: createScreenSources({
      screens,
      // The ids are collected at each call, because the windows open later than this setup.
      ownOverlayIds: () => [...recorderWindows.mediaSourceIds(), ...recordingBar.mediaSourceIds()],
    }),
    closeWindows() {
      recordingBar.close();
      // Not awaited, so closeWindows returns before the file is saved. Without a recording,
      // stopAll does nothing.
      void screenRecordings.stopAll('program_closed');
    },
  };
}
