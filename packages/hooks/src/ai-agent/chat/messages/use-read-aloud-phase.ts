import { useSyncExternalStore } from 'react';
import { useAiChatStores } from '../ai-chat-context';

export type ReadAloudPhase = 'idle' | 'loading' | 'playing';

/** The phase of the reply with this `key`. The caller is drawn again only when it changes. */
export function useReadAloudPhase(key: string): ReadAloudPhase {
  const { readAloud } = useAiChatStores();
  return useSyncExternalStore(readAloud?.subscribe ?? neverChanges, () => {
    const reading = readAloud?.getState().reading;
    return reading?.key === key ? reading.phase : 'idle';
  });
}

const neverChanges = () => () => {};
