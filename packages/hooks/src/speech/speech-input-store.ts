import { errorMessage } from '@velmora/core/http/failure-lines';
import { mayHaveBeenDone, OfflineError, siteWasAway } from '@velmora/core/http/request-failures';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { VoiceRecording } from '@velmora/core/platform/platform-interfaces';
import { SPEECH_INPUT_WORDS as WORDS } from '@velmora/core/speech/speech-input-words';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { atPress, type Press } from '@velmora/core/web/press/at-press';
import { VoiceRecordingRefused } from '@velmora/core/web/platform/browser-voice-recording';
import { createStore, type StoreApi } from 'zustand/vanilla';

export const SPEECH_INPUT_MOST_SECONDS = 120;
export const SPEECH_INPUT_LEAST_SECONDS = 1;

export type SpeechInputPhase = 'idle' | 'recording' | 'converting';

export interface SpeechInputState {
  phase: SpeechInputPhase;
  /** Only set while recording. */
  startedAt: number | null;
  /** Why the last recording returned no text. */
  failure: string | null;
  /** `press` is the one that has ended the recording. The person may have gone on since. */
  begin(onWords: (words: string, press: Press) => void): Promise<void>;
  /** Stops the recording and sends it. */
  finish(): Promise<void>;
  cancel(): void;
  /** Cancels the current recording. The store can still be used afterwards. */
  dispose(): void;
}

export type SpeechInputStore = StoreApi<SpeechInputState>;

export interface SpeechInputParts {
  recording: VoiceRecording;
  /** Returns the text that the site has recognised in a recording. `isWanted` returns false after a cancel. */
  transcribe(file: File, isWanted: () => boolean): Promise<string>;
  /** The message if the microphone cannot be used. */
  microphoneRefused: string;
  clock?: Timers;
}

interface Attempt {
  /** False once the recording was cancelled. Its text is then ignored. */
  isCurrent(): boolean;
  onWords(words: string, press: Press): void;
  clearTimer(): void;
}

/** Records speech and lets the site convert it to text. */
export function createSpeechInputStore(parts: SpeechInputParts): SpeechInputStore {
  const { recording, microphoneRefused, clock = systemTimers } = parts;
  const attempts = createLatestGate();
  let isOpening = false;
  let recorded: Attempt | null = null;

  /** A recording of which no response came. The next press sends it again, so that nobody must repeat what they said. */
  let kept: File | null = null;
  /** The last recording that may have reached the site although no response came. */
  let unanswered: File | null = null;

  function takeKept(): File | null {
    const file = kept;
    kept = null;
    return file;
  }

  return createStore<SpeechInputState>()((set, get) => {
    const fail = (failure: string) => set({ phase: 'idle', startedAt: null, failure });

    async function convert(attempt: Attempt, again: File | null): Promise<void> {
      const press = atPress();
      set({ phase: 'converting', startedAt: null });
      let file = again;
      let words: string;
      try {
        file ??= await recording.stop();
        words = (await parts.transcribe(file, attempt.isCurrent)).trim();
      } catch (error) {
        // Each request that reaches the site may cost points, so after a lost response it is only sent once more.
        const hasNotArrived = error instanceof OfflineError || siteWasAway(error);
        const mayBeSentAgain = hasNotArrived || (file !== unanswered && mayHaveBeenDone(error));
        if (file && mayBeSentAgain && attempt.isCurrent()) {
          if (!hasNotArrived) unanswered = file;
          kept = file;
          return fail(WORDS.kept);
        }
        if (file) recording.release?.(file);
        if (attempt.isCurrent()) fail(errorMessage(error, WORDS.failed));
        return;
      }
      recording.release?.(file);
      if (!attempt.isCurrent()) return;
      if (words === '') return fail(WORDS.noWords);
      set({ phase: 'idle' });
      attempt.onWords(words, press);
    }

    return {
      phase: 'idle',
      startedAt: null,
      failure: null,

      async begin(onWords) {
        if (get().phase !== 'idle' || isOpening) return;
        const isCurrent = attempts.begin();
        set({ failure: null });
        const again = takeKept();
        if (again) return convert({ isCurrent, onWords, clearTimer() {} }, again);
        isOpening = true;
        try {
          await recording.start();
        } catch (error) {
          if (isCurrent()) fail(error instanceof VoiceRecordingRefused ? microphoneRefused : WORDS.failed);
          return;
        } finally {
          isOpening = false;
        }
        if (!isCurrent()) return recording.cancel();

        const clearTimer = clock.after(SPEECH_INPUT_MOST_SECONDS * 1000, () => void get().finish());
        recorded = { isCurrent, onWords, clearTimer };
        set({ phase: 'recording', startedAt: clock.now() });
      },

      async finish() {
        const { startedAt } = get();
        const attempt = recorded;
        if (!attempt || startedAt === null) return;
        attempt.clearTimer();
        if (clock.now() - startedAt < SPEECH_INPUT_LEAST_SECONDS * 1000) {
          recording.cancel();
          return fail(WORDS.tooShort);
        }

        return convert(attempt, null);
      },

      cancel() {
        get().dispose();
        set({ failure: null });
      },

      dispose() {
        const unsent = takeKept();
        if (unsent) recording.release?.(unsent);
        attempts.begin();
        recorded?.clearTimer();
        if (get().phase === 'recording') recording.cancel();
        if (get().phase !== 'idle') set({ phase: 'idle', startedAt: null });
      },
    };
  });
}
