import { writeSpeechInput } from '@velmora/core/speech/speech-requests';
import { useEffect, useMemo } from 'react';
import { useHttpClient } from '../http/http-client-context';
import { useOptionalVoiceRecording } from '../platform/platform-context';
import { createSpeechInputStore, type SpeechInputStore } from './speech-input-store';

/** One store for each conversation, so a recording is dropped when another opens. Null without a microphone. */
export function useSpeechInput(
  aiConversationId: string | null,
  microphoneRefused: string,
): SpeechInputStore | null {
  const http = useHttpClient();
  const recording = useOptionalVoiceRecording();
  const store = useMemo(
    () =>
      recording &&
      createSpeechInputStore({
        recording,
        microphoneRefused,
        write: (file) => writeSpeechInput(http, file, aiConversationId),
      }),
    [recording, http, aiConversationId, microphoneRefused],
  );
  useEffect(() => () => store?.getState().dispose(), [store]);
  return store;
}
