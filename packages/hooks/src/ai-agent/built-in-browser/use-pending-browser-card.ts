import { useMemo } from 'react';

import {
  type PendingBrowserCard,
  pendingBrowserCardIn,
} from '@velmora/core/ai-agent/built-in-browser/pending-browser-card';

import { useAiMessages } from '../chat/visit/visit-store-hooks';

/** Selects only the message, so that the caller is not drawn again for every word of a streaming reply. */
export function usePendingBrowserCard(): PendingBrowserCard | null {
  const message = useAiMessages((state) => pendingBrowserCardIn(state.messages)?.message);
  return useMemo(() => (message ? pendingBrowserCardIn([message]) : null), [message]);
}
