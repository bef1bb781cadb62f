import { useEffect, useSyncExternalStore } from 'react';
import type { SpeechInputStore } from '../../../speech/speech-input-store';
import { useSpeechInput } from '../../../speech/use-speech-input';
import { useAiChat } from '../ai-chat-context';
import { sendBoxOnScreen } from '../store/conversation-slice';

export interface SendBoxSpeechOptions {
  /** Whether the site has speech turned on. */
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
  /** Null where no microphone is offered. */
  store: SpeechInputStore | null;
  /** True while spoken words are on their way into the box. */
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
  // A connection that goes for a moment must not take along what is being said.
  return { store: online || holdsTheSend ? store : null, holdsTheSend };
}

const subscribeToNothing = () => () => {};
