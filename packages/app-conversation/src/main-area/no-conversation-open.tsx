/*
 * Fills the main area with a prompt to pick a chat or start an internal one. It holds no state:
 * both buttons pass the press up through the callbacks, and the caller changes the screen. The
 * header with the menu button is hidden from the `md` breakpoint up.
 */
import { ConversationIcon } from '@velmora/app-shared/conversation/conversation-icon';
import { Button } from '@velmora/ui/button/button';
import { IconButton } from '@velmora/ui/button/icon-button';
import { LATE_EMPTY_STATE_CLASS } from '../frame/late-empty-state';

export interface NoConversationOpenProps {
  /**
   * Called without the click event, because the button wraps it in an arrow function.
   */
  onOpenMobileSidebar: () => void;
  onCreateInternalConversation: () => void;
}

export function NoConversationOpen({
  onOpenMobileSidebar,
  onCreateInternalConversation,
}: NoConversationOpenProps) {
  return (
    <>
      <header className="flex h-12 shrink-0 items-center gap-2 border-b border-line px-4 md:hidden">
        <IconButton label="開啟對話列表" onClick={() => onOpenMobileSidebar()}>
          <ConversationIcon name="menu" size="5" />
        </IconButton>
        <h2 className="text-base font-semibold">訊息</h2>
      </header>
      <div className={`m-auto flex flex-col items-center gap-4 p-4 ${LATE_EMPTY_STATE_CLASS}`}>
        <ConversationIcon name="chat-bubble" size="16" className="stroke-1 text-edge" />
        <p className="text-muted">選擇對話或開始新對話</p>
        <Button variant="primary" onClick={() => onCreateInternalConversation()}>
          <ConversationIcon name="internal" />
          內部對話
        </Button>
      </div>
    </>
  );
}
