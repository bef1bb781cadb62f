import { useState } from 'react';

import {
  SIDE_PANEL_VISIBLE_KEY,
  sidePanelShown,
  WIDE_QUERY,
} from '@velmora/core/ai-agent/side-panel/side-panel-shown';

import { useMediaQuery } from '../../../shared/use-media-query';
import { usePersistedFlag } from '../../../shared/use-persisted-flag';

/**
 * If there is room beside the chat, the device remembers whether the panel is open. If it would cover the chat, it is
 * closed whenever a conversation opens, and nothing is remembered.
 */
export function useSidePanelVisible(
  conversationId: string | null,
): [open: boolean, setOpen: (open: boolean) => void] {
  const beside = useMediaQuery(WIDE_QUERY);
  const [remembered, remember] = usePersistedFlag(SIDE_PANEL_VISIBLE_KEY, () => true);
  const [narrow, setNarrow] = useState({ conversationId, beside, open: false });

  const isCurrent = narrow.conversationId === conversationId && narrow.beside === beside;
  if (!isCurrent) setNarrow({ conversationId, beside, open: false });

  const narrowOpen = isCurrent && narrow.open && conversationId !== null;
  return [
    sidePanelShown({ beside, remembered, narrowOpen }),
    beside ? remember : (open) => setNarrow({ conversationId, beside, open }),
  ];
}
