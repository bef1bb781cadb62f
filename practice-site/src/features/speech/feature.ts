/*
 * Registers the speech routes of the site and takes the points for their use. A request to speak
 * or to write down speech goes through its own checks, then through `book`, and only then gets its
 * answer, so a request that fails a check costs nothing. `SOURCES` is both the catalogue sent to
 * the client and the list against which a chosen voice is checked. The setting that a person saves
 * is only stored: `speak` uses the voice in its own request.
 */
import { TTS_MAX_LENGTH } from '@velmora/core/conversation/speech/spoken-pieces';
import { speechEndpoints as endpoints } from '@velmora/core/speech/speech-endpoints';
import { usableSpeed, type VoicePair } from '@velmora/core/speech/voice-setting';
import { defineFeature } from '../../kit/feature';
import { invalid } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { chargePoints, type PointCharge } from '../../shared/points/point-charges';
import { POINT_PRICES } from '../../shared/points/point-prices';
import { ownConversation } from '../ai-agent/conversations/records';
import { toneWav } from './tone';

declare module '../../kit/feature' {
  interface SiteRows {
    /** The id of a row is that of its person. */
    voiceSettings: { id: string; source: string; voice: string; speed: string };
  }
}

/** This site returns the same words for every recording. */
export const PRACTICE_TRANSCRIPT = '示範一則完整的回覆';

/** This site cannot speak. Each voice is a tone with its own pitch. */
const SOURCES = [
  {
    value: 'practice-bell',
    label: '練習・鈴聲',
    voices: [
      { value: 'bright', label: '明亮', hertz: 880 },
      { value: 'clear', label: '清脆', hertz: 660 },
    ],
  },
  { value: 'practice-hum', label: '練習・低鳴', voices: [{ value: 'calm', label: '沉穩', hertz: 220 }] },
];

const speechRoutes = [
  serve(endpoints.voices, () => ({ sources: SOURCES, takes_speech_input: true })),

  serve(
    endpoints.readSetting,
    ({ person }, { tables }) =>
      tables.voiceSettings.get(person.id) ?? { source: null, voice: null, speed: null },
  ),

  serve(endpoints.saveSetting, ({ person, body }, { tables }) => {
    requireVoice(body);
    // A speed is accepted only if `usableSpeed` returns it unchanged, so one that it would replace
    // is refused, not quietly altered.
    if (usableSpeed(body.speed) !== body.speed) return invalid({ speed: ['沒有這個語速。'] });
    tables.voiceSettings.put({ id: person.id, ...body });
    return body;
  }),

  serve(endpoints.speak, ({ person, body }, site) => {
    // `Array.from` splits by code point, so '😀' counts as 1, where `.length` of the string would
    // give 2. The same count sets the limit and the price.
    const { length } = Array.from(body.text.trim());
    if (length === 0 || length > TTS_MAX_LENGTH)
      return invalid({ text: [`文字必須是 1 到 ${TTS_MAX_LENGTH} 個字。`] });
    const { hertz } = requireVoice(body);
    book(site, person.id, body, {
      kindLabel: '朗讀',
      charge: length * POINT_PRICES.spokenCharacter,
    });
    return { audio: toneWav(hertz).toString('base64'), mime: 'audio/wav' };
  }),

  serve(endpoints.speechInput, async ({ person, form }, site) => {
    if (form.recording.size === 0) return invalid({ recording: ['錄音是空的。'] });
    book(site, person.id, form, { kindLabel: '語音輸入', charge: POINT_PRICES.recording });
    await site.pause(700);
    return { words: PRACTICE_TRANSCRIPT };
  }),
];

/**
 * The voice is sought only within the named source: 'calm' with 'practice-bell' is refused. It
 * throws, so callers can use the result without a test.
 */
function requireVoice({ source, voice }: VoicePair) {
  const known = SOURCES.find(({ value }) => value === source)?.voices.find(({ value }) => value === voice);
  if (!known) throw invalid({ voice: ['沒有這個語音。'] });
  return known;
}

function book(
  site: Site,
  personId: string,
  to: { ai_conversation_id?: string | undefined },
  charge: PointCharge,
) {
  // The conversation is looked up before the charge, so if that lookup throws, nothing is booked.
  // Without an id the charge belongs to no conversation.
  const id = to.ai_conversation_id;
  const conversationId = id ? ownConversation(site.tables, personId, id).id : null;
  chargePoints(site, personId, { conversationId, ...charge });
}

export default defineFeature({
  routes: speechRoutes,
  seeds: {
    /** Turns on the microphone and 朗讀 in everybody's AI chat. */
    speech: {
      plant({ tables }) {
        for (const { id, features } of tables.people.all())
          tables.people.patch(id, { features: [...features, 'chat-speech'] });
      },
    },
  },
});
