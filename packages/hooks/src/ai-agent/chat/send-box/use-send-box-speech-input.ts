import { useEffect, useSyncExternalStore } from 'react';
import type { SpeechInputStore } from '../../../speech/speech-input-store';
import { useSpeechInput } from '../../../speech/use-speech-input';
import { useAiChat } from '../ai-chat-context';
import { sendBoxOnScreen } from '../store/conversation-slice';

export interface SendBoxSpeechOptions {
  /** Whether speech input is switched on on the site. */
  enabled: boolean;
  conversationId: string | null;
  microphoneRefused: string;
  onFailure(words: string): void;
}

export function useSendBoxSpeechInput({
  enabled,
  conversationId,
  microphoneRefused,
  onFailure,
}: SendBoxSpeechOptions): {
  /** Null if the client has no microphone input. */
  store: SpeechInputStore | null;
  /** True while spoken words are still being inserted, so the message must not be sent yet. */
  holdsTheSend: boolean;
} {
  const online = useAiChat((state) => state.online);
  const made = useSpeechInput(useAiChat(sendBoxOnScreen), conversationId, microphoneRefused);
  const store = enabled ? made : null;

  useEffect(
    () =>
      store?.subscribe(({ failure }, before) => {
        if (failure && failure !== before.failure) onFailure(failure);
      }),
    [store, onFailure],
  );

  const holdsTheSend = useSyncExternalStore(
    store?.subscribe ?? subscribeToNothing,
    () => store !== null && store.getState().phase !== 'idle',
  );
  // If the connection is lost for a moment, speech that is being recorded must not be lost.
  return { store: online || holdsTheSend ? store : null, holdsTheSend };
}

const subscribeToNothing = () => () => {};
