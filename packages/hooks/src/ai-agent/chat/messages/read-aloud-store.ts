import { AI_TOOLBAR_WORDS } from '@velmora/core/ai-agent/reply/ai-toolbar-words';
import { errorMessage } from '@velmora/core/http/failure-lines';
import type { SoundClip, SoundPlaying } from '@velmora/core/platform/platform-interfaces';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface Reading {
  /** The key of the reply. */
  key: string;
  pieces: readonly string[];
  rate: number;
  /** Requests the clip for one piece of text. Rejects if the site refuses. */
  speak(piece: string): Promise<SoundClip>;
}

export interface ReadAloudState {
  reading: { key: string; phase: 'loading' | 'playing' } | null;
  failure: string | null;
  /** Shows a reading as loading until its voice is known. Pass the returned number to `start` or `fail`. */
  prepare(key: string): number;
  start(reading: Reading, prepared?: number): Promise<void>;
  stop(): void;
  fail(words: string, prepared?: number): void;
}

export type ReadAloudStore = StoreApi<ReadAloudState>;

/** Reads one reply aloud at a time. Each clip costs points, so only the next piece is requested in advance. */
export function createReadAloudStore(soundPlaying: SoundPlaying): ReadAloudStore {
  let readingNumber = 0;

  return createStore<ReadAloudState>()((set, get) => {
    const isCurrent = (number: number) => number === readingNumber && get().reading !== null;

    return {
      reading: null,
      failure: null,

      prepare(key) {
        get().stop();
        set({ reading: { key, phase: 'loading' }, failure: null });
        return readingNumber;
      },

      async start({ key, pieces, rate, speak }, number = get().prepare(key)) {
        const ask = (piece: string | undefined) => {
          if (piece === undefined || !isCurrent(number)) return null;
          const asked = {
            hasArrived: false,
            clip: speak(piece).then(
              (clip) => {
                asked.hasArrived = true;
                return clip;
              },
              (error: unknown) => {
                const { readingFailed } = AI_TOOLBAR_WORDS;
                get().fail(errorMessage(error, readingFailed, readingFailed), number);
              },
            ),
          };
          return asked;
        };

        let next = ask(pieces[0]);
        for (let index = 1; next; index++) {
          if (!next.hasArrived) set({ reading: { key, phase: 'loading' } });
          const clip = await next.clip;
          if (!clip || !isCurrent(number)) return;
          set({ reading: { key, phase: 'playing' } });
          const playing = soundPlaying.play(clip, rate);
          next = ask(pieces[index]);
          const ended = await playing.catch(() => get().fail(AI_TOOLBAR_WORDS.readingFailed, number));
          // If another sound has stopped this one, the next piece must not interrupt it.
          if (ended === 'stopped' || !isCurrent(number)) break;
        }
        if (isCurrent(number)) set({ reading: null });
      },

      stop() {
        readingNumber++;
        if (!get().reading) return;
        soundPlaying.stop();
        set({ reading: null });
      },

      fail(words, prepared) {
        if (prepared !== undefined && !isCurrent(prepared)) return;
        get().stop();
        // Cleared first, so that the same message twice in a row counts as a new failure.
        set({ failure: null });
        set({ failure: words });
      },
    };
  });
}
