/*
 * Wraps the speech endpoints in functions that take and return the program's own types. Each
 * passes a description from `speechEndpoints` to `call` and, where the shapes differ, converts the
 * values on the way in or out. Errors are not caught here, so they reach the caller.
 */
import { waitForSite } from '../http/check-site';
import { call, type Fresh } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import type { SoundClip } from '../platform/platform-interfaces';
import { speechEndpoints } from './speech-endpoints';
import type { VoicePair, VoiceSetting, VoiceSource } from './voice-setting';

export interface VoiceCatalogue {
  sources: VoiceSource[];
  takesSpeechInput: boolean;
}

export async function readVoiceCatalogue(http: HttpClient): Promise<VoiceCatalogue> {
  const { sources, takes_speech_input } = await call(http, speechEndpoints.voices);
  return { sources, takesSpeechInput: takes_speech_input };
}

export async function readVoiceSetting(http: HttpClient): Promise<VoiceSetting | null> {
  const { source, voice, speed } = await call(http, speechEndpoints.readSetting);
  // Half a choice counts as none, and null makes `readVoiceSettingMovingOldPick` look for an old
  // one. A missing speed alone does not discard the choice.
  return source === null || voice === null ? null : { source, voice, speed: speed ?? '' };
}

/**
 * Resolves with the setting that the site answers, not with the one passed in.
 */
export function saveVoiceSetting(http: HttpClient, setting: Fresh<VoiceSetting>): Promise<VoiceSetting> {
  return call(http, speechEndpoints.saveSetting, { body: setting });
}

export function speakText(
  http: HttpClient,
  text: string,
  { source, voice }: VoicePair,
  aiConversationId?: string | null,
): Promise<SoundClip> {
  // The body shape accepts a missing id but not null, so null becomes undefined.
  const body = { text, source, voice, ai_conversation_id: aiConversationId ?? undefined };
  return call(http, speechEndpoints.speak, { body });
}

/**
 * Returns the text that was spoken. If `isWanted` returns false before the recording could be sent, because the person has
 * cancelled it, nothing is sent or paid.
 */
export async function transcribeSpeech(
  http: HttpClient,
  recording: File,
  aiConversationId: string | null,
  isWanted: () => boolean,
): Promise<string> {
  await waitForSite(http);
  // Asked after the wait, because the person may cancel during it.
  if (!isWanted()) return '';
  const form = { recording, ai_conversation_id: aiConversationId ?? undefined };
  return (await call(http, speechEndpoints.speechInput, { form })).words;
}
