import * as v from 'valibot';
import { call, endpoint, rowsOf } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import type { SoundClip } from '../platform/platform-interfaces';
import type { VoicePair, VoiceSetting, VoiceSource } from './voice-setting';

const API = '/speech/api';

const named = v.object({ value: v.string(), label: v.string() });
const voiceSetting = v.object({ source: v.string(), voice: v.string(), speed: v.string() });
const textOrNull = v.nullish(v.string(), null);

export const speechEndpoints = {
  voices: endpoint({
    method: 'GET',
    path: `${API}/voices`,
    answer: v.object({
      sources: rowsOf(v.object({ ...named.entries, voices: rowsOf(named) })),
      takes_speech_input: v.fallback(v.boolean(), false),
    }),
  }),
  /** The fields are null for a person who never picked a voice. */
  readSetting: endpoint({
    method: 'GET',
    path: `${API}/voice-setting`,
    answer: v.object({ source: textOrNull, voice: textOrNull, speed: textOrNull }),
  }),
  saveSetting: endpoint({
    method: 'PUT',
    path: `${API}/voice-setting`,
    body: voiceSetting,
    answer: voiceSetting,
  }),
  /** The site books the points to the conversation, when one is named. */
  speak: endpoint({
    method: 'POST',
    path: `${API}/speak`,
    body: v.object({
      text: v.string(),
      source: v.string(),
      voice: v.string(),
      ai_conversation_id: v.optional(v.string()),
    }),
    answer: v.object({ audio: v.string(), mime: v.string() }),
  }),
  speechInput: endpoint({
    method: 'POST',
    path: `${API}/speech-input`,
    form: v.object({ recording: v.file(), ai_conversation_id: v.optional(v.string()) }),
    answer: v.object({ words: v.string() }),
  }),
};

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
  return source === null || voice === null ? null : { source, voice, speed: speed ?? '' };
}

export function saveVoiceSetting(http: HttpClient, setting: VoiceSetting): Promise<VoiceSetting> {
  return call(http, speechEndpoints.saveSetting, { body: setting });
}

export function speakText(
  http: HttpClient,
  text: string,
  { source, voice }: VoicePair,
  aiConversationId?: string | null,
): Promise<SoundClip> {
  const body = { text, source, voice, ai_conversation_id: aiConversationId ?? undefined };
  return call(http, speechEndpoints.speak, { body });
}

/** Returns the words that the site heard in the recording. */
export async function writeSpeechInput(
  http: HttpClient,
  recording: File,
  aiConversationId?: string | null,
): Promise<string> {
  const form = { recording, ai_conversation_id: aiConversationId ?? undefined };
  return (await call(http, speechEndpoints.speechInput, { form })).words;
}
