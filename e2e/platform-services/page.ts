import { createBrowserPictureWork } from '@velmora/core/web/platform/browser-picture-work';
import { createBrowserSoundPlaying } from '@velmora/core/web/platform/browser-sound-playing';
import { createBrowserVoiceRecording } from '@velmora/core/web/platform/browser-voice-recording';

const services = {
  pictureWork: createBrowserPictureWork(),
  soundPlaying: createBrowserSoundPlaying(),
  voiceRecording: createBrowserVoiceRecording(),
};

/** What the tests reach from outside the page. */
export type PlatformServicesPage = typeof services;

Object.assign(globalThis, services);
