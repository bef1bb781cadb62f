import type { HttpClient } from '../http/http-client';
import { failureOf } from '../http/request-failures';
import type { LocalMemory } from '../platform/platform-interfaces';
import { readVoiceSetting, saveVoiceSetting } from './speech-requests';
import { usableSpeed, type VoiceSetting } from './voice-setting';

/** Older versions stored the choice on the device, under these keys. */
export const OLD_VOICE_KEYS = { source: 'voice-source', voice: 'voice', speed: 'voice-speed' } as const;

/**
 * Reads the setting of the account. If it has none, an old choice on the device is saved as its setting. If that save
 * fails, the device keeps the choice for the next read, unless the site has refused it.
 */
export async function readVoiceSettingMovingOldPick(
  http: HttpClient,
  memory: LocalMemory,
): Promise<VoiceSetting | null> {
  const setting = (await readVoiceSetting(http)) ?? (await saveOldPick(http, memory));
  for (const key of Object.values(OLD_VOICE_KEYS)) memory.forget(key);
  return setting;
}

async function saveOldPick(http: HttpClient, memory: LocalMemory): Promise<VoiceSetting | null> {
  const source = memory.read(OLD_VOICE_KEYS.source);
  const voice = memory.read(OLD_VOICE_KEYS.voice);
  if (!source || !voice) return null;
  try {
    return await saveVoiceSetting(http, {
      source,
      voice,
      speed: usableSpeed(memory.read(OLD_VOICE_KEYS.speed)),
    });
  } catch (error) {
    // The site refuses a voice that it no longer offers, so the old choice is dropped.
    if (failureOf(error)?.status === 422) return null;
    throw error;
  }
}
