import { cn } from '@velmora/core/look/cn';
import type { NamedAgent } from '@velmora/core/conversation/chat-agents';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { getDisplayTitle } from '@velmora/core/conversation/display-title';
import { getConversationActivityTime } from '@velmora/core/conversation/list/conversation-order';
import { unreadBadgeOf } from '@velmora/core/conversation/list/unread-counts';
import { useQuestionsIn } from '@velmora/hooks/ai-agent/chat/approval/use-waiting-questions';
import { useAiChat } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { Icon } from '@velmora/ui/button/icon';
import { Spinner } from '@velmora/ui/status/spinner';
import { memo } from 'react';
import { ROW_CLASS, RowTime } from './row-parts';

export interface AiConversationRowProps {
  conversation: Conversation;
  agents: readonly NamedAgent[];
  onPick(conversation: Conversation): void;
}

/**
 * Each row reads its own state, so that opening a conversation or starting a reply renders only the affected rows
 * again.
 */
export const AiConversationRow = memo(function AiConversationRow({
  conversation,
  agents,
  onPick,
}: AiConversationRowProps) {
  const isOpen = useAiChat((state) => state.activeConversation?.id === conversation.id);
  const isStreaming = useAiChat((state) => state.streamingConversationIds.includes(conversation.id));
  const isWaiting = useQuestionsIn(conversation.id).length > 0;
  // Messages in the open conversation count as read at once, before the site has marked them.
  const unread = isOpen ? null : unreadBadgeOf(conversation.unread_count);

  return (
    <button
      type="button"
      aria-current={isOpen || undefined}
      onClick={() => onPick(conversation)}
      className={cn(
        ROW_CLASS,
        'flex h-10 items-center gap-2',
        isOpen ? 'bg-primary-wash text-primary-ink' : 'hover:bg-surface-hover',
      )}
    >
      {conversation.is_starred && (
        <span role="img" aria-label="已加星號" className="flex shrink-0 text-warning">
          <Icon name="starFilled" />
        </span>
      )}
      <span className={cn('grow truncate', unread !== null && 'font-semibold')}>
        {getDisplayTitle(conversation, agents)}
      </span>
      {isWaiting && <span className="shrink-0 text-xs font-semibold text-warning-ink">等你同意</span>}
      {unread !== null && (
        <span className="min-w-5 shrink-0 rounded-full bg-primary px-1.5 text-center text-xs/5 text-white">
          {unread}
          <span className="sr-only"> 則未讀</span>
        </span>
      )}
      {isStreaming ? (
        <span role="img" aria-label="正在回覆" className="flex shrink-0">
          <Spinner size="3.5" tone="quiet" />
        </span>
      ) : (
        <RowTime time={getConversationActivityTime(conversation)} />
      )}
    </button>
  );
});
