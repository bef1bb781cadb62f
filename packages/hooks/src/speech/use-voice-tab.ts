/*
 * Joins the voice catalogue and the person's kept setting into one state for a settings tab, and
 * lets them hear a sample text with it. Both queries pass through one combined read, and the
 * setting derived from it feeds the pickers as well as the trial. A pick goes straight to the save
 * mutation. The two halves share one error line, in which a failed save comes before a failed
 * trial.
 */
import { errorMessage } from '@velmora/core/http/failure-lines';
import { allRead, readOf } from '@velmora/core/async/read';
import { speakText } from '@velmora/core/speech/speech-requests';
import {
  firstVoiceOf,
  usableSetting,
  usableSpeed,
  rateOf,
  type VoiceSetting,
} from '@velmora/core/speech/voice-setting';
import { VOICE_WORDS, voiceGreetingOf } from '@velmora/core/speech/voice-words';
import { useQuery } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { useStore, type StoreApi } from 'zustand';
import { useErrorUntilRead } from '../http/reread-if-unsure';
import { useHttpClient } from '../http/http-client-context';
import { useOptionalSoundPlaying } from '../platform/platform-context';
import { useVoiceSetting, useVoiceSettingRepair } from './use-voice-setting';
import { VOICE_SETTING_KEY, voiceCatalogueQuery } from './voice-queries';

export interface VoiceTabOptions {
  userName: string;
  /** The sample text. Null if it was not changed. */
  typed: StoreApi<string | null>;
}

/** The voice settings: three choices that are saved at once, and a sample text for trying them. */
export function useVoiceTab(options: VoiceTabOptions) {
  const catalogue = useQuery(voiceCatalogueQuery(useHttpClient()));
  const { setting, save } = useVoiceSetting();
  useVoiceSettingRepair(catalogue.data?.sources, setting.data, save.mutate);

  const read = allRead({
    catalogue: readOf(catalogue, VOICE_WORDS.catalogueFailed),
    kept: readOf(setting, VOICE_WORDS.settingFailed),
  });
  // Until both were read, nothing can be chosen, because the save would replace the person's voice by the first one.
  const isRead = read.state === 'loaded';
  const sources = isRead ? read.value.catalogue.sources : [];
  // While a save is pending, its variables stand in for the kept setting, so a pick shows at once
  // and the next pick builds on it. If the speed and then quickly the voice is picked, the second
  // save still carries the new speed.
  const currentSetting = save.isPending ? save.variables : isRead ? read.value.kept : null;
  const shown = usableSetting(sources, currentSetting);
  const saveWith = (change: Partial<VoiceSetting>) => {
    if (shown) save.mutate({ ...shown, ...change });
  };

  const saveError = useErrorUntilRead(save, VOICE_SETTING_KEY);
  const { playError, ...trial } = useVoiceTrial(shown, options, () => save.isError && save.reset());

  return {
    read,
    pick: {
      sources,
      shown,
      voices: sources.find(({ value }) => value === shown?.source)?.voices ?? [],
      speed: isRead ? usableSpeed(currentSetting?.speed) : null,
      hasNothingToOffer: catalogue.data?.sources.length === 0,
      // A voice belongs to its source, so a new source also brings its own first voice. Keeping
      // the old voice would save a pair that does not match.
      pickSource: (source: string) => saveWith({ source, voice: firstVoiceOf(sources, source) ?? '' }),
      pickVoice: (voice: string) => saveWith({ voice }),
      pickSpeed: (speed: string) => saveWith({ speed: usableSpeed(speed) }),
    },
    trial,
    errorLine: saveError ? errorMessage(saveError, VOICE_WORDS.saveFailed) : playError,
  };
}

function useVoiceTrial(
  shown: VoiceSetting | null,
  { userName, typed: typedText }: VoiceTabOptions,
  onPlay: () => void,
) {
  const http = useHttpClient();
  const player = useOptionalSoundPlaying();
  const typed = useStore(typedText);
  const [isConverting, setIsConverting] = useState(false);
  const [playError, setPlayError] = useState<string | null>(null);

  // A ref, because `play` must see the present value after its await. The effect sets it to true
  // again on each run, since its cleanup also runs when the player changes.
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
      player?.stop();
    };
  }, [player]);

  // Only null falls back to the greeting. An emptied field stays empty, and then `canPlay` is
  // false.
  const text = typed ?? voiceGreetingOf(userName);
  const canPlay = player !== null && shown !== null && !isConverting && text.trim() !== '';

  async function play(): Promise<void> {
    if (!canPlay) return;
    try {
      setIsConverting(true);
      setPlayError('');
      onPlay();
      const clip = await speakText(http, text.trim(), shown);
      // If the tab was closed before the clip has arrived, it is not played, because nothing on the screen could stop
      // it.
      if (!isOpen.current) return;
      // Playback is not awaited, so `isConverting` ends once the clip was handed over. A later
      // rejection would miss the catch below and therefore has its own.
      player.play(clip, rateOf(usableSpeed(shown.speed))).catch(() => setPlayError(VOICE_WORDS.playFailed));
    } catch (error) {
      setPlayError(errorMessage(error, VOICE_WORDS.playFailed, VOICE_WORDS.playFailed));
    } finally {
      setIsConverting(false);
    }
  }

  return {
    text,
    changeText: (words: string) => typedText.setState(words),
    isConverting,
    canPlay,
    play,
    playError,
  };
}
