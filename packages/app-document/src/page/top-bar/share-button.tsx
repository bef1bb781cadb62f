/*
 * Renders the button that calls `onOpen` for sharing, with the same title as text and tooltip, and
 * disabled while offline.
 */
import { PAGE_SHARE_WORDS } from '@velmora/core/document/page-share-rules';
import { BarButton } from './bar-button';

export function ShareButton({ online, onOpen }: { online: boolean; onOpen: () => void }) {
  const { title } = PAGE_SHARE_WORDS;
  return (
    <BarButton
      icon="share"
      tooltip={title}
      disabled={!online}
      data-test="open-share-and-permission"
      onClick={onOpen}
    >
      {title}
    </BarButton>
  );
}
