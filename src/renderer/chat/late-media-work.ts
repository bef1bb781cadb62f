import type { PictureWork, SoundPlaying, VoiceRecording } from '@velmora/core/platform/platform-interfaces';
import type { createMediaWork } from './media-work';

type MediaWork = ReturnType<typeof createMediaWork>;

/** Processes pictures and sound. Its code is loaded at the first use, because no first screen needs it. */
export function createLateMediaWork(): {
  pictureWork: PictureWork;
  soundPlaying: SoundPlaying;
  voiceRecording: VoiceRecording;
} {
  let loading: Promise<MediaWork> | null = null;
  const load = () => {
    loading ??= import('./media-work').then(
      ({ createMediaWork: create }) => create(),
      (error: unknown) => {
        loading = null;
        throw error;
      },
    );
    return loading;
  };
  /**
   * Does nothing if the code was never loaded. If it is being loaded, the waiting work starts first and is then
   * stopped.
   */
  const end = (stop: (work: MediaWork) => void) => void loading?.then(stop, () => {});

  return {
    pictureWork: {
      convertHeic: async (...given) => (await load()).pictureWork.convertHeic(...given),
      prepareForUpload: async (...given) => (await load()).pictureWork.prepareForUpload(...given),
      toReferenceDataUrl: async (...given) => (await load()).pictureWork.toReferenceDataUrl(...given),
      firstFrameOf: async (...given) => (await load()).pictureWork.firstFrameOf(...given),
      convertForDownload: async (...given) => (await load()).pictureWork.convertForDownload(...given),
    },
    soundPlaying: {
      play: async (...given) => (await load()).soundPlaying.play(...given),
      stop: () => end(({ soundPlaying }) => soundPlaying.stop()),
    },
    voiceRecording: {
      start: async () => (await load()).voiceRecording.start(),
      stop: async () => (await load()).voiceRecording.stop(),
      cancel: () => end(({ voiceRecording }) => voiceRecording.cancel()),
    },
  };
}
