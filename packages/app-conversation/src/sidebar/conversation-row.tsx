/*
 * Draws one conversation as a button that reports its conversation when pressed. The caller
 * supplies the avatar, the title, what follows the title and the look of the badge; the time, the
 * unread count and the text line are worked out here from the conversation and the shared stores.
 * The text line has three sources in order of precedence: an unsent scheduled message, a message
 * whose delivery failed, and the usual preview. The background goes through a CSS variable, which
 * the ring around an avatar reads as well.
 */
import { DateTooltip } from '@velmora/app-shared/conversation/date-tooltip';
import { cn } from '@velmora/core/look/cn';
import { cutText } from '@velmora/core/text/cut-text';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { getExternalSendStatus } from '@velmora/core/conversation/external-reply';
import { formatFullTime, formatRelativeTime } from '@velmora/core/time/time-words';
import { getConversationActivityTime } from '@velmora/core/conversation/list/conversation-order';
import { unreadBadgeOf } from '@velmora/core/conversation/list/unread-counts';
import {
  PREVIEW_LENGTH,
  useConversationChat,
  useConversationChatStores,
  useLastMessagePreview,
  useScheduledMessages,
} from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { useNow } from '@velmora/hooks/shared/use-now';
import type { ReactNode } from 'react';

/** The ring around an avatar has the background colour of the row, whether that is hovered or selected. */
export const ROW_RING_CLASS = 'ring-2 ring-(--row-ground)';

/**
 * Both this and the selected class set --row-ground instead of a background, so the button and the
 * avatar ring change colour together. The selected class has no hover colour of its own.
 */
const PLAIN_CLASS =
  '[--row-ground:var(--color-surface-4)] hover:[--row-ground:color-mix(in_oklab,var(--color-ink)_6%,var(--color-surface-4))]';
const SELECTED_CLASS = 'text-primary-ink [--row-ground:var(--color-primary-wash)]';

export interface ConversationRowProps {
  conversation: Conversation;
  onSelect: (conversation: Conversation) => void;
}

/**
 * The `title` is cut off when space is short, while `afterTitle` stands outside the cut text and
 * stays next to it. `badgeClass` is added to the shape that all badges share.
 */
interface RowParts {
  avatar: ReactNode;
  title: string;
  afterTitle?: ReactNode;
  badgeClass: string;
}

/** The shared part of the rows in both tabs. */
export function ConversationRow({
  conversation,
  onSelect,
  avatar,
  title,
  afterTitle,
  badgeClass,
}: ConversationRowProps & RowParts) {
  // The selector gives a boolean, so opening another conversation changes the result for two rows
  // at most: the one left and the one opened.
  const selected = useConversationChat((state) => state.activeConversation?.id === conversation.id);
  const preview = useLastMessagePreview(conversation);
  const activity = getConversationActivityTime(conversation);
  // Relative words grow old while nothing else changes, so they are derived from the running clock
  // and not just from the conversation.
  const when = useNow((now) => formatRelativeTime(activity, now));
  const { visibility } = useConversationChatStores().parts;
  // Messages in the open conversation count as read at once, before the site has marked them.
  const badge = selected && visibility.isVisible() ? null : unreadBadgeOf(conversation.unread_count);
  // The store holds scheduled messages of other conversations too, hence the comparison of ids. If
  // several are unsent, the first in the store's order is shown.
  const unsentSchedule = useScheduledMessages(({ messages }) =>
    messages.find(({ conversationId, status }) => conversationId === conversation.id && status === 'unsent'),
  );
  // One failed message is enough, and an empty list counts as delivered. If a conversation has
  // both an unsent scheduled message and a failed one, the row says 未送出 with the scheduled text,
  // and 傳送失敗 does not appear.
  const isUndelivered = conversation.latest_message.some(
    (message) => getExternalSendStatus(message) === 'failed',
  );
  // A failed message is shown with its own text, because the last message of the conversation may be another one, which
  // was sent.
  const failed = unsentSchedule
    ? { label: '未送出', words: unsentSchedule.content }
    : isUndelivered && { label: '傳送失敗', words: preview };

  // `selected || undefined` leaves aria-current out of the other rows instead of writing "false".
  // A badge of null means that nothing is unread: the title is then not bold and no badge is
  // drawn. The text of a scheduled message is stored in full, so it is cut to the preview length
  // here.
  return (
    <button
      type="button"
      aria-current={selected || undefined}
      onClick={() => onSelect(conversation)}
      className={cn(
        'flex w-full cursor-pointer items-center gap-2.5 rounded-md bg-(--row-ground) px-2.5 py-2 text-left -outline-offset-2',
        selected ? SELECTED_CLASS : PLAIN_CLASS,
      )}
    >
      <span aria-hidden className="flex min-w-8 shrink-0 justify-center">
        {avatar}
      </span>
      <span className="min-w-0 flex-1 space-y-0.5">
        <span className="flex items-center gap-1.5">
          <span className={cn('truncate', badge !== null && 'font-semibold')}>{title}</span>
          {afterTitle}
          <span className="ml-auto shrink-0 pl-1 text-xs text-muted">
            <DateTooltip text={formatFullTime(activity)}>{when}</DateTooltip>
          </span>
        </span>
        <span className="flex items-start gap-2">
          <span className="line-clamp-2 min-w-0 flex-1 text-xs/4.5 text-muted">
            {failed && <span className="mr-1.5 font-semibold text-danger-ink">{failed.label}</span>}
            {failed ? cutText(failed.words, PREVIEW_LENGTH, '...') : preview}
          </span>
          {badge !== null && (
            <span
              className={cn(
                'min-w-4.5 shrink-0 rounded-full px-1 text-center text-[0.6875rem]/4.5 font-semibold',
                badgeClass,
              )}
            >
              {badge}
              <span className="sr-only"> 則未讀</span>
            </span>
          )}
        </span>
      </span>
    </button>
  );
}
