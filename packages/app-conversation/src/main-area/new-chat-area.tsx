/*
 * Stands in for a conversation while the site creates it: a title, a line about the progress and a
 * working box. The name in `box` is the React key, the place and the key of the kept text at once,
 * so each new chat has its own input and its text can be found under that name later.
 */
import { CHAT_COLUMN_CLASS } from '@velmora/app-shared/conversation/chat-column';
import { ConversationIcon } from '@velmora/app-shared/conversation/conversation-icon';
import { MessageInput } from '@velmora/app-shared/conversation/send-box/message-input';
import { failedRead, READING } from '@velmora/core/async/read';
import { toVisibleText } from '@velmora/core/text/visible-text';
import type { OpenNewChat } from '@velmora/hooks/conversation/flows/create-internal-conversation';
import { useConversationChat } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { IconButton } from '@velmora/ui/button/icon-button';
import { ReadLine } from '@velmora/ui/status/read-line';

export interface NewChatAreaProps {
  /**
   * Its `failure` decides between two states: null shows that creation is under way, and anything
   * else shows the failure with `tryAgain`. The box stays usable in both, but `onSend` is null,
   * because there is no conversation yet to send to.
   */
  newChat: OpenNewChat;
  onOpenMobileSidebar: () => void;
}

/** A chat whose conversation the site is still creating. The person can already write its first message. */
export function NewChatArea({ newChat, onOpenMobileSidebar }: NewChatAreaProps) {
  const { title, box, failure, tryAgain } = newChat;
  const online = useConversationChat((state) => state.online);

  return (
    <>
      <header className="flex h-12 shrink-0 items-center gap-2 border-b border-line bg-surface-3 px-4">
        <IconButton label="開啟對話列表" className="md:hidden" onClick={() => onOpenMobileSidebar()}>
          <ConversationIcon name="menu" size="5" />
        </IconButton>
        <h2 className="truncate text-base font-semibold">{toVisibleText(title)}</h2>
      </header>
      <div className="min-h-0 flex-1 overflow-y-auto p-4">
        <ReadLine
          read={failure === null ? READING : failedRead(failure, tryAgain)}
          none={null}
          reading="建立中…"
          centered
        />
      </div>
      <div className={`${CHAT_COLUMN_CLASS} shrink-0 pb-5`}>
        <MessageInput
          key={box}
          place={box}
          keptAs={box}
          sending={false}
          online={online}
          onSend={null}
          hasFailed={failure !== null}
        />
      </div>
    </>
  );
}
