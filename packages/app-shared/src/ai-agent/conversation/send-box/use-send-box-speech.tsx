/*
 * Sets up speech input for one conversation and turns its store into a render function for the
 * shared input. The feature flag, the words for a refused microphone and the toast for failures
 * all go into `useSendBoxSpeechInput`.
 */
import { CHAT_SPEECH_FLAG } from '@velmora/core/speech/chat-speech-flag';
import { SPEECH_INPUT_WORDS } from '@velmora/core/speech/speech-input-words';
import { useSendBoxSpeechInput } from '@velmora/hooks/ai-agent/chat/send-box/use-send-box-speech-input';
import type { AiSendBoxParts } from '../../../conversation/send-box/message-input';
import { useFeatureFlag } from '../use-feature-flag';
import { useRefusalToast } from '../../../toast/use-refusal-toast';
import { SpeechInputButton } from './speech-input-button';

export interface SendBoxSpeech {
  /** Renders the microphone button, if speech input is offered. */
  speech: AiSendBoxParts['speech'];
  /** True while speech is being recorded or converted. */
  blocksSending: boolean;
}

export function useSendBoxSpeech(conversationId: string | null): SendBoxSpeech {
  // The flag is passed as `enabled`, because a hook may not be skipped from one render to the
  // next.
  const { store, blocksSending } = useSendBoxSpeechInput({
    enabled: useFeatureFlag(CHAT_SPEECH_FLAG),
    conversationId,
    microphoneRefused: SPEECH_INPUT_WORDS.browserMicrophoneRefused,
    onFailure: useRefusalToast(),
  });
  // Without a store `speech` is undefined, and the input has no button to draw.
  return {
    speech: store ? (box) => <SpeechInputButton store={store} box={box} /> : undefined,
    blocksSending,
  };
}
