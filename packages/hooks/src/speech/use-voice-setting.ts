import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import {
  readVoiceSetting,
  saveVoiceSetting,
  type VoiceCatalogue,
} from '@velmora/core/speech/speech-requests';
import {
  repairedSetting,
  usableSetting,
  type VoiceSetting,
  type VoiceSource,
  withOthersChoices,
} from '@velmora/core/speech/voice-setting';
import { VOICE_WORDS } from '@velmora/core/speech/voice-words';
import { useEffect, useRef } from 'react';
import { useSaveAfterLeave } from '../form/use-save-after-leave';
import { replaceCached } from '../http/change-cached';
import { useHttpClient } from '../http/http-client-context';
import { useLocalMemory } from '../platform/platform-context';
import { VOICE_CATALOGUE_KEY, VOICE_SETTING_KEY, voiceSettingQuery } from './voice-queries';

export function useVoiceSetting() {
  const http = useHttpClient();
  const cache = useQueryClient();
  const saveAfterLeave = useSaveAfterLeave(VOICE_WORDS.setting);

  return {
    setting: useQuery(voiceSettingQuery(http, useLocalMemory())),
    save: useMutation({
      // One after another, so that the last choice is also saved last.
      scope: { id: 'voice-setting' },
      async mutationFn(chosen: VoiceSetting) {
        const sources = cache.getQueryData<VoiceCatalogue>(VOICE_CATALOGUE_KEY)?.sources ?? [];
        // Until something was chosen, the first voice is shown.
        const before =
          cache.getQueryData<VoiceSetting | null>(VOICE_SETTING_KEY) ?? usableSetting(sources, null);
        return saveAfterLeave(
          saveVoiceSetting(http, async () => withOthersChoices(chosen, before, await readVoiceSetting(http))),
        );
      },
      onSuccess: (kept) => replaceCached(cache, VOICE_SETTING_KEY, kept),
    }),
  };
}

/**
 * If the chosen voice or speed is no longer offered, saves the setting with the replacement. The same one is never sent
 * twice.
 */
export function useVoiceSettingRepair(
  sources: readonly VoiceSource[] | undefined,
  kept: VoiceSetting | null | undefined,
  save: (setting: VoiceSetting) => void,
): void {
  const lastSent = useRef('');

  useEffect(() => {
    const repair = sources && kept && repairedSetting(sources, kept);
    if (!repair || JSON.stringify(repair) === lastSent.current) return;
    lastSent.current = JSON.stringify(repair);
    save(repair);
  }, [sources, kept, save]);
}
