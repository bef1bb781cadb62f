/*
 * Plays one sound clip at a time through a single audio element. The promise of `play` resolves
 * with "ended" or "stopped", and rejects if the clip can not start. `playing` holds the means to
 * finish the current clip and is null when there is none; a new clip first stops the one before
 * it.
 */
import type { SoundClip, SoundPlaying } from '../../platform/platform-interfaces';

type SoundElement = Pick<
  HTMLAudioElement,
  | 'src'
  | 'defaultPlaybackRate'
  | 'playbackRate'
  | 'play'
  | 'pause'
  | 'addEventListener'
  | 'removeEventListener'
>;

export interface SoundPlayingEnvironment {
  createAudio(): SoundElement;
  createObjectUrl(blob: Blob): string;
  revokeObjectUrl(url: string): void;
}

const pageSound: SoundPlayingEnvironment = {
  createAudio: () => new Audio(),
  createObjectUrl: (blob) => URL.createObjectURL(blob),
  revokeObjectUrl: (url) => URL.revokeObjectURL(url),
};

export function createBrowserSoundPlaying(environment = pageSound): SoundPlaying {
  // All clips use the same element, because a browser may only allow sound from an element that was started by a click.
  let element: SoundElement | null = null;
  let playing: { release(): void; settle(end: 'ended' | 'stopped'): void } | null = null;

  const end = (how: 'ended' | 'stopped') => {
    // `release` sets `playing` to null, so the clip is kept here to be settled afterwards.
    const clip = playing;
    if (!clip) return;
    clip.release();
    if (how === 'stopped') element?.pause();
    clip.settle(how);
  };

  return {
    async play(clip, rate) {
      // This must happen before the element gets its new source, so that the earlier clip is
      // settled and its address released.
      end('stopped');
      const audio = (element ??= environment.createAudio());
      const address = environment.createObjectUrl(blobOf(clip));

      return new Promise((settle, reject) => {
        const ended = () => end('ended');
        const mine = {
          settle,
          // This runs only for the current clip, so it never clears `playing` for a later one.
          release() {
            playing = null;
            audio.removeEventListener('ended', ended);
            environment.revokeObjectUrl(address);
          },
        };
        playing = mine;
        audio.addEventListener('ended', ended);
        audio.src = address;
        // Loading a new source resets `playbackRate` to the default rate, so both are set.
        audio.defaultPlaybackRate = rate;
        audio.playbackRate = rate;
        audio.play().catch((error: unknown) => {
          // Another clip is using the element now, and this one has already ended.
          if (playing !== mine) return;
          mine.release();
          reject(error);
        });
      });
    },
    stop: () => end('stopped'),
  };
}

function blobOf({ audio, mime }: SoundClip): Blob {
  // `atob` returns one character for each byte, with a code from 0 to 255.
  const bytes = Uint8Array.from(atob(audio), (character) => character.charCodeAt(0));
  return new Blob([bytes], { type: mime });
}
