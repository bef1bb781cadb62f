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
  /** Null if speech input is off, or offline, or without a microphone. */
  store: SpeechInputStore | null;
  /** True while speech is being recorded or converted. The message would be sent without the spoken text. */
  blocksSending: boolean;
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

  const blocksSending = useSyncExternalStore(
    store?.subscribe ?? subscribeToNothing,
    () => store !== null && store.getState().phase !== 'idle',
  );
  // If the connection is lost for a moment, speech that is being recorded must not be lost.
  return { store: online || blocksSending ? store : null, blocksSending };
}

const subscribeToNothing = () => () => {};
