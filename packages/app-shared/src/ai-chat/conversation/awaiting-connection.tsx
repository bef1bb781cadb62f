/*
 * Shows a centred sentence where the conversation would be, saying that a connection is needed,
 * and on narrow screens a bar with a menu button above it.
 */
import { NEEDS_CONNECTION_TO_VIEW_WORDS } from '@velmora/core/platform/offline-words';
import { IconButton } from '@velmora/ui/button/icon-button';
import { StatusText } from '@velmora/ui/form/status-text';
import { ConversationIcon } from '../../conversation/conversation-icon';

/** Stands in the chat area's place while the conversation in the address is not on the device. */
export function AwaitingConnection({ onOpenMobileSidebar }: { onOpenMobileSidebar(): void }) {
  // The bar is hidden from the `md` width up. Below that, its button is this view's way to the
  // conversation list.
  return (
    <div data-test="awaiting-connection" className="flex h-full min-w-0 flex-1 flex-col">
      <div className="flex h-12 shrink-0 items-center border-b border-line px-4 md:hidden">
        <IconButton label="開啟對話列表" onClick={() => onOpenMobileSidebar()}>
          <ConversationIcon name="menu" size="5" />
        </IconButton>
      </div>
      <StatusText role="status" className="m-auto">
        {NEEDS_CONNECTION_TO_VIEW_WORDS}
      </StatusText>
    </div>
  );
}
