/*
 * Describes the requests of the speech API as data: method, path, and the shapes of what is sent
 * and answered. Nothing is sent from here; the functions in `speech-requests.ts` pass these
 * descriptions to `call`. Saving puts the whole setting, so a repeat ends in the same state and it
 * is marked `again`, while the two POSTs that can be charged are marked `unsure`.
 */
import * as v from 'valibot';
import { endpoint, rowsOf } from '../http/endpoint';

const API = '/speech/api';

const optionEntries = { value: v.string(), label: v.string() };
/**
 * A missing key and null both come out as null, so readers have one case to test.
 */
const textOrNull = v.nullish(v.string(), null);
/**
 * Serves as both body and answer of `saveSetting`, so unlike in `readSetting` no value may be
 * null.
 */
const voiceSettingShape = v.object({ source: v.string(), voice: v.string(), speed: v.string() });
/** The conversation to which the cost of the request is charged. */
const chargedToEntries = { ai_conversation_id: v.optional(v.string()) };

export const speechEndpoints = {
  voices: endpoint({
    method: 'GET',
    path: `${API}/voices`,
    answer: v.object({
      sources: rowsOf(v.object({ ...optionEntries, voices: rowsOf(v.object(optionEntries)) })),
      takes_speech_input: v.fallback(v.boolean(), false),
    }),
  }),
  /** `source`, `voice` and `speed` are null if the person has never chosen a voice. */
  readSetting: endpoint({
    method: 'GET',
    path: `${API}/voice-setting`,
    answer: v.object({ source: textOrNull, voice: textOrNull, speed: textOrNull }),
  }),
  saveSetting: endpoint({
    method: 'PUT',
    path: `${API}/voice-setting`,
    body: voiceSettingShape,
    whenLost: 'again',
    isPatient: true,
    answer: voiceSettingShape,
  }),
  /** `audio` is the clip in base64. */
  speak: endpoint({
    method: 'POST',
    path: `${API}/speak`,
    body: v.object({ text: v.string(), source: v.string(), voice: v.string(), ...chargedToEntries }),
    whenLost: 'unsure',
    isLong: true,
    answer: v.object({ audio: v.string(), mime: v.string() }),
  }),
  speechInput: endpoint({
    method: 'POST',
    path: `${API}/speech-input`,
    form: v.object({ recording: v.blob(), ...chargedToEntries }),
    whenLost: 'unsure',
    isLong: true,
    answer: v.object({ words: v.nullish(v.string(), '') }),
  }),
};
