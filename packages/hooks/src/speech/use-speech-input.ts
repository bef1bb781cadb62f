import { transcribeSpeech } from '@velmora/core/speech/speech-requests';
import { useEffect, useMemo } from 'react';
import { useHttpClient } from '../http/http-client-context';
import { useOptionalVoiceRecording } from '../platform/platform-context';
import { useLatest } from '../shared/use-latest';
import { createSpeechInputStore, type SpeechInputStore } from './speech-input-store';

/**
 * Creates one store for each send box. So a recording is cancelled when another conversation is opened, but not when a
 * new conversation gets its id. Null without a microphone.
 */
export function useSpeechInput(
  sendBox: string,
  aiConversationId: string | null,
  microphoneRefused: string,
): SpeechInputStore | null {
  const http = useHttpClient();
  const recording = useOptionalVoiceRecording();
  const latestId = useLatest(aiConversationId);
  const store = useMemo(
    () =>
      recording &&
      createSpeechInputStore({
        recording,
        microphoneRefused,
        transcribe: (file, isWanted) => transcribeSpeech(http, file, latestId.read(), isWanted),
      }),
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- each send box has a store of its own
    [sendBox, recording, http, latestId, microphoneRefused],
  );
  useEffect(() => () => store?.getState().dispose(), [store]);
  return store;
}
