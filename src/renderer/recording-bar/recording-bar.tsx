import { RECORDING_WORDS, recordingTimeWordsOf } from '@velmora/core/recording/recording-words';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { useSecondClock } from '@velmora/hooks/shared/use-second-clock';
import { Button } from '@velmora/ui/button/button';
import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import type { RecordingBarShown } from '../../shared/recording-bar-shown';
import type { VelmoraRecordingBar } from '../../shared/velmora-recording-bar';

/** Shown over the screen while the agent records it, so that the person knows it and can stop it. */
export function RecordingBar({ bridge }: { bridge: VelmoraRecordingBar }) {
  const [shown, setShown] = useState<RecordingBarShown | null>(null);
  useLayoutEffect(() => bridge.onShow(setShown), [bridge]);

  return (
    <section
      aria-label={RECORDING_WORDS.bar}
      className="flex h-full items-center gap-2.5 rounded-lg border border-edge bg-surface-2 pr-2 pl-3.5 select-none"
    >
      <span aria-hidden className="size-2.5 shrink-0 animate-pulse rounded-full bg-danger" />
      <span className="shrink-0 font-semibold">{RECORDING_WORDS.bar}</span>
      <span className="min-w-0 flex-1 truncate text-muted">{shown && toVisibleText(shown.label)}</span>
      {shown && <RecordedTime {...shown} />}
      <Button variant="danger" size="toolbar" onClick={() => bridge.stop()}>
        {RECORDING_WORDS.stop}
      </Button>
    </section>
  );
}

function RecordedTime({ startedAt, mostSeconds }: RecordingBarShown) {
  const nowMs = useStore(useSecondClock(true).store, (clock) => clock.nowMs);
  return (
    <span role="timer" className="shrink-0">
      {recordingTimeWordsOf(startedAt, nowMs, mostSeconds)}
    </span>
  );
}
