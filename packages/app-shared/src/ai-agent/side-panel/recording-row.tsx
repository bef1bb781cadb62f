/*
 * Shows the recording in progress with its label, its time and a stop button. The time is worked
 * out from the start, the clock's present time and the longest allowed length, and not counted up,
 * so a late or missed tick can't make it drift.
 */
import { systemTimers } from '@velmora/core/time/timers';
import { useStore } from 'zustand';

import type { RunningRecording } from '@velmora/core/platform/local-folder-actions';
import { RECORDING_WORDS, recordingTimeWordsOf } from '@velmora/core/recording/recording-words';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { useSecondClock } from '@velmora/hooks/shared/use-second-clock';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';

export interface ShownRecording extends RunningRecording {
  /**
   * Called without arguments when the stop button is pressed. The row keeps no stopped state of
   * its own, so it stays until the parent removes it.
   */
  onStop(): void;
}

/** The running recording. It has its own clock, so that a tick does not render the rest of the part again. */
export function RecordingRow({
  recording: { label, startedAt, mostSeconds, onStop },
}: {
  recording: ShownRecording;
}) {
  // The selector returns the finished words and not the clock's number. `useStore` compares the
  // results, so a tick that leaves the words the same doesn't render the row.
  const time = useStore(useSecondClock(true, systemTimers).store, ({ nowMs }) =>
    recordingTimeWordsOf(startedAt, nowMs, mostSeconds),
  );

  return (
    <div data-test="work-folder-recording" className="mt-1 flex items-center gap-2 border-t border-line pt-3">
      <span aria-hidden className="size-2 shrink-0 animate-pulse rounded-full bg-danger" />
      <div className="min-w-0 grow">
        <p>{RECORDING_WORDS.running}</p>
        <p data-test="work-folder-recording-label" className="truncate text-xs text-muted">
          {toVisibleText(label)}
        </p>
      </div>
      <span data-test="work-folder-recording-time" className="shrink-0 text-xs text-muted">
        {time}
      </span>
      <Tooltip content={RECORDING_WORDS.stop}>
        <IconButton
          label={RECORDING_WORDS.stop}
          tone="danger"
          data-test="work-folder-recording-stop"
          onClick={() => onStop()}
        >
          <Icon name="power" />
        </IconButton>
      </Tooltip>
    </div>
  );
}
