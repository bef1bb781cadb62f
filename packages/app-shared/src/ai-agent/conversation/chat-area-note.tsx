import { IconButton } from '@velmora/ui/button/icon-button';
import { StatusText } from '@velmora/ui/form/status-text';
import { ConversationIcon } from '../../conversation/conversation-icon';

export interface ChatAreaNoteProps {
  words: string;
  testId?: string;
  onOpenMobileSidebar(): void;
}

/**
 * One sentence in place of the chat area. In a narrow window it includes the button that opens the list of
 * conversations.
 */
export function ChatAreaNote({ words, testId, onOpenMobileSidebar }: ChatAreaNoteProps) {
  return (
    <div data-test={testId} className="flex h-full min-w-0 flex-1 flex-col">
      <div className="flex h-12 shrink-0 items-center border-b border-line px-4 md:hidden">
        <IconButton label="開啟對話列表" onClick={() => onOpenMobileSidebar()}>
          <ConversationIcon name="menu" size="5" />
        </IconButton>
      </div>
      <StatusText role="status" className="m-auto">
        {words}
      </StatusText>
    </div>
  );
}
