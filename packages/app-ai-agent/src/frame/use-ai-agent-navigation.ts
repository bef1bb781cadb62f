import { useAddressWriter } from '@velmora/app-shared/address/use-address-writer';
import { type AiAgentAppTab, aiAgentPath } from '@velmora/core/ai-agent/ai-agent-address';
import { useCallback } from 'react';

export type AiAgentGo = (tab: AiAgentAppTab, rowId?: string | null, options?: { replace?: boolean }) => void;

/** Returns the function that opens the address of a tab, or of one of its rows. */
export function useAiAgentNavigation(): AiAgentGo {
  const writer = useAddressWriter();
  return useCallback(
    (tab, rowId = null, { replace = false } = {}) => writer.write(aiAgentPath(tab, rowId), { replace }),
    [writer],
  );
}
