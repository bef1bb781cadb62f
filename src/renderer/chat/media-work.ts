/*
 * Builds the browser's picture, playback and recording work in one object, apart from
 * late-media-work.ts, which imports it at the first use.
 */
import { createBrowserPictureWork } from '@velmora/core/web/platform/browser-picture-work';
import { createBrowserSoundPlaying } from '@velmora/core/web/platform/browser-sound-playing';
import { createBrowserVoiceRecording } from '@velmora/core/web/platform/browser-voice-recording';

export const createMediaWork = () => ({
  pictureWork: createBrowserPictureWork(),
  soundPlaying: createBrowserSoundPlaying(),
  voiceRecording: createBrowserVoiceRecording(),
});
