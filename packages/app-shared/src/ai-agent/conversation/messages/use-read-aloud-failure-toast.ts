/*
 * Shows a toast whenever the failure in the read-aloud store changes, for as long as the calling
 * component is mounted and there is a store.
 */
import { useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { useEffect } from 'react';
import { useRefusalToast } from '../../../toast/use-refusal-toast';

export function useReadAloudFailureToast(): void {
  const { readAloud } = useAiChatStores();
  const showRefusal = useRefusalToast();
  useEffect(
    () =>
      readAloud?.subscribe(({ failure }, before) => {
        if (failure !== before.failure) showRefusal(failure);
      }),
    [readAloud, showRefusal],
  );
}
