import { useSyncExternalStore } from 'react';
import { useAiChatStores } from '../ai-chat-context';

export type ReadAloudPhase = 'idle' | 'loading' | 'playing';

/** The phase of the reply that `key` names. Only its own changes draw the caller again. */
export function useReadAloudPhase(key: string): ReadAloudPhase {
  const { readAloud } = useAiChatStores();
  return useSyncExternalStore(readAloud?.subscribe ?? neverChanges, () => {
    const reading = readAloud?.getState().reading;
    return reading?.key === key ? reading.phase : 'idle';
  });
}

const neverChanges = () => () => {};
