/*
 * Holds the cache keys and query options for the voice catalogue and the voice setting, so that
 * reading and replacing an entry use the same key.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import { readVoiceSettingMovingOldPick } from '@velmora/core/speech/old-voice-pick';
import { readVoiceCatalogue } from '@velmora/core/speech/speech-requests';
import { useHttpClient } from '../http/http-client-context';

export const VOICE_CATALOGUE_KEY = ['settings', 'voice-catalogue'] as const;
export const VOICE_SETTING_KEY = ['settings', 'voice-setting'] as const;

export function voiceCatalogueQuery(http: HttpClient) {
  return queryOptions({ queryKey: VOICE_CATALOGUE_KEY, queryFn: () => readVoiceCatalogue(http) });
}

export function voiceSettingQuery(http: HttpClient, memory: LocalMemory) {
  return queryOptions({
    queryKey: VOICE_SETTING_KEY,
    queryFn: () => readVoiceSettingMovingOldPick(http, memory),
  });
}

/**
 * Offline, `data` is undefined, because no voice can be used. When the connection returns, the voices are read again.
 */
export function useVoiceCatalogue({ enabled = true, online = true } = {}) {
  // Coming back online enables the query again, which is what makes it read outdated voices anew.
  const { data, error } = useQuery({ ...voiceCatalogueQuery(useHttpClient()), enabled: enabled && online });
  // A disabled query still returns what is cached, so the data must be hidden here while offline.
  // The error is passed on unchanged.
  return { data: online ? data : undefined, error };
}
