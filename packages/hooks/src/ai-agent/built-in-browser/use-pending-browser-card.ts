import { useMemo } from 'react';

import {
  type PendingBrowserCard,
  pendingBrowserCardIn,
} from '@velmora/core/ai-agent/built-in-browser/pending-browser-card';

import { useAiMessages } from '../chat/visit/visit-store-hooks';

/** Selects the message alone, so that the words of a streaming reply do not draw the caller again. */
export function usePendingBrowserCard(): PendingBrowserCard | null {
  const message = useAiMessages((state) => pendingBrowserCardIn(state.messages)?.message);
  return useMemo(() => (message ? pendingBrowserCardIn([message]) : null), [message]);
}
