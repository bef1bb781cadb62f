/*
 * Draws the microphone button of a send box, with the recorded time and a cancel button beside it
 * for as long as the store holds a start time. The main button follows the store's phase: a press
 * begins in `idle`, finishes in `recording`, and is disabled in `converting`. The spoken words
 * come back through the callback given to `begin`, which places them in the box.
 */
import { systemTimers } from '@velmora/core/time/timers';
import { recordedTimeOf, SPEECH_INPUT_WORDS } from '@velmora/core/speech/speech-input-words';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useSecondClock } from '@velmora/hooks/shared/use-second-clock';
import type { SpeechInputPhase, SpeechInputStore } from '@velmora/hooks/speech/speech-input-store';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Spinner } from '@velmora/ui/status/spinner';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useStore } from 'zustand';
import { ConversationIcon } from '../../../conversation/conversation-icon';
import type { SendBoxWords } from '../../../conversation/send-box/use-words-at-caret';

/**
 * Used as both label and tooltip of the main button. The words for `idle` and `recording` name
 * what a press does next, while those for `converting` name the wait, as the button is disabled
 * then.
 */
const WORDS: Record<SpeechInputPhase, string> = {
  idle: '語音輸入',
  recording: '結束錄音並轉成文字',
  converting: '正在轉成文字…',
};

export function SpeechInputButton({ store, box }: { store: SpeechInputStore; box: SendBoxWords }) {
  const { phase, startedAt, begin, finish, cancel } = useStore(store);
  // The person may keep typing while they speak. The spoken text is inserted where the caret is by then.
  const latestBox = useLatest(box);
  // The callback outlives the render in which the button was pressed. If it used `box` directly,
  // it would place the words through the box of that old render.
  const press = () =>
    phase === 'idle' ? begin((...spoken) => latestBox.read().placeWords(...spoken)) : finish();

  return (
    <>
      {startedAt !== null && (
        <>
          <RecordedTime startedAt={startedAt} />
          <Tooltip content={SPEECH_INPUT_WORDS.cancel}>
            <IconButton
              label={SPEECH_INPUT_WORDS.cancel}
              data-test="speech-input-cancel"
              onClick={() => cancel()}
            >
              <ConversationIcon name="close" />
            </IconButton>
          </Tooltip>
        </>
      )}
      <DisabledTooltip content={WORDS[phase]}>
        <IconButton
          label={WORDS[phase]}
          data-test="speech-input"
          data-test-phase={phase}
          disabled={phase === 'converting'}
          onClick={() => void press()}
        >
          {phase === 'idle' && <ConversationIcon name="mic" />}
          {phase === 'recording' && <ConversationIcon name="stop" className="text-danger-ink" />}
          {phase === 'converting' && <Spinner size="4" tone="quiet" />}
        </IconButton>
      </DisabledTooltip>
    </>
  );
}

/**
 * A component of its own, so the clock's updates redraw this text and not the buttons, and the
 * clock is used only while a start time is there.
 */
function RecordedTime({ startedAt }: { startedAt: number }) {
  // The time shown is the difference of the two: a `startedAt` of 10000 and a `nowMs` of 75000
  // pass 65000 to `recordedTimeOf`.
  const nowMs = useStore(useSecondClock(true, systemTimers).store, (clock) => clock.nowMs);
  return (
    <span data-test="speech-input-time" className="px-1 text-xs text-muted">
      {recordedTimeOf(nowMs - startedAt)}
    </span>
  );
}
