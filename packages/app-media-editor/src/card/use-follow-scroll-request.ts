import { firstBoxIn, isWriting, writeIn } from '@velmora/core/web/first-box';
import { isWritingAhead } from '@velmora/core/web/write-ahead';
import type { ScrollRequest } from '@velmora/hooks/media-editor/image-workspace/image-workspace-store';
import { useEffect, useRef } from 'react';
import { smoothScrollTo } from './smooth-scroll-to';

export const SCROLL_MS = 500;

/**
 * Scrolls to each card that the store of a tab asks for. Its first text box gets the focus, unless the person is typing
 * elsewhere. The id of a card's element is `prefix` followed by the card's id. Requests from before the tab was mounted
 * are ignored.
 */
export function useFollowScrollRequest(request: ScrollRequest | null, prefix: string): void {
  const followed = useRef(request?.seq ?? 0);
  useEffect(() => {
    if (!request || request.seq <= followed.current) return;
    followed.current = request.seq;
    const card = document.getElementById(prefix + request.cardId);
    if (!card) return;
    smoothScrollTo(card, SCROLL_MS);
    // A dialog that has added the card puts the focus there itself when it closes.
    if (document.activeElement?.closest('[role=dialog]')) return;
    const box = firstBoxIn(card);
    if (box && (isWritingAhead() || !isWriting())) writeIn(box);
  }, [request, prefix]);
}
