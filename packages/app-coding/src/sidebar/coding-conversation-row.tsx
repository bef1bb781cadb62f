/*
 * Lists coding conversations as buttons that show which one is open, which wait for an answer and
 * how much is unread. The list takes its order from useSteadyOrder and works out each title, while
 * every row looks up its own open and waiting state. A press only reports the conversation through
 * onPick, so opening it is left to the owner.
 */
import { cn } from '@velmora/core/look/cn';
import type { NamedAgent } from '@velmora/core/conversation/chat-agents';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { getDisplayTitle } from '@velmora/core/conversation/display-title';
import { unreadBadgeOf } from '@velmora/core/conversation/list/unread-counts';
import { useQuestionsIn } from '@velmora/hooks/ai-agent/chat/approval/use-waiting-questions';
import { useAiChat } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { useSteadyOrder } from '@velmora/hooks/list-in-use/use-steady-order';
import { memo } from 'react';

export interface CodingConversationRowsProps {
  conversations: readonly Conversation[];
  agents: readonly NamedAgent[];
  onPick(conversation: Conversation): void;
}

export function CodingConversationRows({ conversations, agents, onPick }: CodingConversationRowsProps) {
  // The list must render items and not conversations, or the order kept by the hook would have no
  // effect.
  const { items, props } = useSteadyOrder(conversations);
  return (
    <ul {...props}>
      {items.map((conversation) => (
        <CodingConversationRow
          key={conversation.id}
          conversation={conversation}
          title={getDisplayTitle(conversation, agents)}
          onPick={onPick}
        />
      ))}
    </ul>
  );
}

interface CodingConversationRowProps {
  conversation: Conversation;
  title: string;
  onPick(conversation: Conversation): void;
}

/**
 * The title arrives as a finished string, so a new agents array alone does not render a row again.
 * That also needs an onPick with a stable identity.
 */
const CodingConversationRow = memo(function CodingConversationRow({
  conversation,
  title,
  onPick,
}: CodingConversationRowProps) {
  const isOpen = useAiChat((state) => state.activeConversation?.id === conversation.id);
  // Independent of the unread badge: a row can show both, and the open row can still show that it
  // waits.
  const isWaiting = useQuestionsIn(conversation.id).length > 0;
  // Messages in the open conversation count as read at once, before the site has marked them.
  const unread = isOpen ? null : unreadBadgeOf(conversation.unread_count);

  return (
    <li data-row-id={conversation.id}>
      <button
        type="button"
        aria-current={isOpen || undefined}
        onClick={() => onPick(conversation)}
        className={cn(
          'flex h-8 w-full cursor-pointer items-center gap-2 rounded-md pr-2 pl-6 text-left -outline-offset-2 transition-colors',
          isOpen ? 'bg-primary-wash text-primary-ink' : 'hover:bg-surface-hover',
        )}
      >
        <span className={cn('grow truncate', unread !== null && 'font-semibold')}>{title}</span>
        {isWaiting && <span className="shrink-0 text-xs font-semibold text-warning-ink">等你同意</span>}
        {unread !== null && (
          <span className="min-w-5 shrink-0 rounded-full bg-primary px-1.5 text-center text-xs/5 text-white">
            {unread}
            <span className="sr-only"> 則未讀</span>
          </span>
        )}
      </button>
    </li>
  );
});
