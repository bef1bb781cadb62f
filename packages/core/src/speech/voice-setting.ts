/** The speeds of playback. The program itself plays a clip faster or slower, so they work for every voice. */
export const VOICE_SPEEDS = [
  { value: 'slow', label: '慢速', rate: 0.8 },
  { value: 'standard', label: '標準', rate: 1 },
  { value: 'quick', label: '快速', rate: 1.25 },
] as const;

export type VoiceSpeed = (typeof VOICE_SPEEDS)[number]['value'];

export interface VoiceSource {
  value: string;
  label: string;
  voices: { value: string; label: string }[];
}

export interface VoicePair {
  source: string;
  voice: string;
}

/** The setting of the account. The site may no longer offer some of its values. */
export interface VoiceSetting extends VoicePair {
  speed: string;
}

type Sources = readonly VoiceSource[];

/**
 * The setting to use. A source or voice that is no longer offered is replaced by the first one that is, and an unknown
 * speed by the standard one. Null if there are no voices.
 */
export function usableSetting(
  sources: Sources,
  kept: VoiceSetting | null,
): (VoicePair & { speed: VoiceSpeed }) | null {
  const pair = usablePair(sources, kept);
  return pair && { ...pair, speed: usableSpeed(kept?.speed) };
}

export function usablePair(sources: Sources, kept: VoicePair | null): VoicePair | null {
  const usable = sources.filter(({ voices }) => voices.length > 0);
  const source = usable.find(({ value }) => value === kept?.source) ?? usable[0];
  const voice = source?.voices.find(({ value }) => value === kept?.voice) ?? source?.voices[0];
  return source && voice ? { source: source.value, voice: voice.value } : null;
}

export function usableSpeed(kept: string | null | undefined): VoiceSpeed {
  return VOICE_SPEEDS.find(({ value }) => value === kept)?.value ?? 'standard';
}

export function rateOf(speed: VoiceSpeed): number {
  return VOICE_SPEEDS.find(({ value }) => value === speed)?.rate ?? 1;
}

export function firstVoiceOf(sources: Sources, source: string): string | null {
  return sources.find(({ value }) => value === source)?.voices[0]?.value ?? null;
}

/**
 * The corrected setting to save, or null if no correction is needed. Nothing is corrected while the list of voices is
 * empty, because they may come back.
 */
export function repairedSetting(sources: Sources, kept: VoiceSetting | null): VoiceSetting | null {
  const usable = kept && usableSetting(sources, kept);
  if (!usable) return null;
  return usable.source === kept.source && usable.voice === kept.voice && usable.speed === kept.speed
    ? null
    : usable;
}

/**
 * What to save after a choice. The site takes only whole settings, so this keeps what another window has changed since
 * `before` was read.
 */
export function withOthersChoices(
  chosen: VoiceSetting,
  before: VoiceSetting | null,
  newest: VoiceSetting | null,
): VoiceSetting {
  if (!before || !newest) return chosen;
  const isOwnVoice = chosen.source !== before.source || chosen.voice !== before.voice;
  const { source, voice } = isOwnVoice ? chosen : newest;
  return { source, voice, speed: chosen.speed === before.speed ? newest.speed : chosen.speed };
}
