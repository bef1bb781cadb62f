/*
 * Draws one message of a list as a row with an avatar column, a header, the body, attachments,
 * reactions and a link to its thread. The list decides who the sender is and which slots are
 * filled, and the row only keeps whether its avatar failed and whether it was reached. Presses go
 * back through the callbacks of PeopleChat with the message or its id. The row is memoized with
 * its own comparison, so a prop that changes without that comparison noticing leaves the old
 * drawing in place.
 */
import { cn } from '@velmora/core/look/cn';
import type { Conversation } from '@velmora/core/conversation/conversation';
import {
  getExternalSendStatus,
  isExternalReplySending,
  isLineQueuedReply,
} from '@velmora/core/conversation/external-reply';
import type { Message } from '@velmora/core/conversation/message';
import { isOptimisticMessage } from '@velmora/core/conversation/optimistic-message';
import type { SenderKind } from '@velmora/core/conversation/sender-types';
import type { ActionMenuRow } from '@velmora/core/form/action-menu-row';
import { Button } from '@velmora/ui/button/button';
import { isValidElement, memo, useState, type ReactNode } from 'react';
import { shallow } from 'zustand/shallow';
import { MessageAttachments, type OpenPictures } from '../attachments/message-attachments';
import { MessageAvatar } from '../avatars/message-avatar';
import { ConversationIcon } from '../conversation-icon';
import { MessageReactions } from '../reactions/message-reactions';
import { useUnsentIn } from '../send-box/use-unsent-messages';
import { MessageBody } from './message-body';
import { QueuedMessageTime, UnqueuedMessageTime } from './message-time';
import { MessageToolbar } from './message-toolbar';

/** The actions on the messages of a chat between people. */
export interface PeopleChat {
  onOpenThread: (message: Message) => void;
  /** `box` is the rectangle of the pressed button. */
  onOpenEmojiPicker: (box: DOMRect, messageId: string) => void;
  onToggleReaction: (messageId: string, emoji: string, reacted: boolean) => void;
  /**
   * This is called while the toolbar renders, not on a press, so the rows must be ready at once.
   */
  moreActionsOf?: (message: Message) => readonly ActionMenuRow[];
}

export interface MessageItemProps {
  message: Message;
  /**
   * Only these two fields may be read here and passed on. The comparison at the end of the file
   * checks exactly these, so a field added here must be added there too.
   */
  conversation?: Pick<Conversation, 'type' | 'external_platform'> | null;
  senderName: string;
  senderAvatarUrl?: string | null;
  senderKind: SenderKind;
  /** False if the message follows one of the same sender without a long pause. */
  showSender: boolean;
  showToolbar?: boolean;
  /** Whether the message itself can be reached with Tab, if it has a toolbar. */
  isTabStop?: boolean;
  isHighlighted?: boolean;
  onOpenPictures: OpenPictures;
  approval?: ReactNode;
  aiHeader?: ReactNode;
  aiFooter?: ReactNode;
  peopleChat?: PeopleChat;
}

export const MessageItem = memo(function MessageItem({
  message,
  conversation,
  senderName,
  senderAvatarUrl,
  senderKind,
  showSender,
  showToolbar = false,
  isTabStop = false,
  isHighlighted = false,
  onOpenPictures,
  approval,
  aiHeader,
  aiFooter,
  peopleChat,
}: MessageItemProps) {
  // This is kept in the row and not in the avatar, so a picture that failed isn't tried again when
  // the avatar is removed and comes back.
  const [pictureFailed, setPictureFailed] = useState(false);
  // A toolbar costs more to render than its message, so it is added when the pointer or the focus first reaches the
  // message.
  const [wasReached, setReached] = useState(false);
  // Nothing sets this back to false, so a toolbar stays mounted after the first visit and its
  // opacity alone hides it. Without a toolbar there are no handlers, and passing over the row
  // causes no render.
  const markReached = showToolbar ? () => setReached(true) : undefined;

  const isOptimistic = isOptimisticMessage(message);
  const sending = isExternalReplySending(message, conversation, isOptimistic);
  // Only a queued reply gets the component that follows the countdown, so the ticks don't reach
  // the other rows. Both take the same props and can be swapped here.
  const Time = isLineQueuedReply(message, conversation) ? QueuedMessageTime : UnqueuedMessageTime;
  const openThread = () => peopleChat?.onOpenThread(message);
  // The picker gets the id and the rectangle of the button, whether the press came from the
  // toolbar or from the reactions.
  const openPicker = (box: DOMRect) => peopleChat?.onOpenEmojiPicker(box, message.id);

  // A streaming or unsaved message gets no toolbar even if it was reached. The time is drawn at
  // most once: in the header if the sender is shown, otherwise below the body and only while the
  // reply is being sent. With a toolbar but no tab stop, the tabIndex of -1 still lets code focus
  // the row, while Tab passes over it.
  return (
    <div
      data-message-id={message.id}
      data-highlighted={isHighlighted || undefined}
      className={cn(
        'group/message relative -mx-2 flex gap-3 rounded-lg px-2 py-0.5 -outline-offset-2 transition-colors duration-500 data-highlighted:bg-warning-wash',
        showSender && 'mt-3 pt-1',
      )}
      tabIndex={showToolbar ? (isTabStop ? 0 : -1) : undefined}
      onPointerEnter={markReached}
      onFocus={markReached}
    >
      {showToolbar && wasReached && !message.isTyping && !isOptimistic && (
        <MessageToolbar
          showThread
          onReply={openThread}
          onReact={openPicker}
          moreActions={peopleChat?.moreActionsOf?.(message)}
        />
      )}
      <div className="w-7 shrink-0 sm:w-8">
        {showSender && (
          <MessageAvatar
            senderName={senderName}
            senderAvatarUrl={senderAvatarUrl}
            senderKind={senderKind}
            conversation={conversation}
            pictureFailed={pictureFailed}
            onPictureFailed={() => setPictureFailed(true)}
          />
        )}
      </div>
      <div className="min-w-0 grow">
        {showSender && (
          <div className="mb-0.5 flex items-baseline gap-2">
            <span className="truncate text-sm font-semibold">{senderName}</span>
            <Time createdAt={message.created_at} sending={sending} showTime />
          </div>
        )}
        {aiHeader}
        <MessageBody message={message} approval={approval} />
        <MessageAttachments pics={message.pics} files={message.files} onOpenPictures={onOpenPictures} />
        {aiFooter}
        {sending && !showSender && <Time createdAt={message.created_at} sending showTime={false} />}
        <MessageDeliveryFailed message={message} />
        {message.reactions.length > 0 && (
          <MessageReactions
            className="my-1"
            reactions={message.reactions}
            onToggle={(emoji, reacted) => peopleChat?.onToggleReaction(message.id, emoji, reacted)}
            onAddEmoji={openPicker}
          />
        )}
        <MessageThreadLink message={message} onOpen={openThread} />
      </div>
    </div>
  );
}, drawsTheSame);

/**
 * Any status other than failed, or none at all, draws nothing.
 */
export function MessageDeliveryFailed({ message }: { message: Message }) {
  return getExternalSendStatus(message) === 'failed' ? (
    <p className="text-xs text-danger-ink">傳送失敗</p>
  ) : null;
}

function MessageThreadLink({ message, onOpen }: { message: Message; onOpen: () => void }) {
  // Replies in this thread that did not go out must keep the link visible, as it is the way back
  // to them.
  const unsent = useUnsentIn(message.id);
  const count = message.thread?.replies_count ?? 0;
  // One unsent reply is enough for the link, which then reads 0 則回覆 with the warning behind it.
  if (count <= 0 && unsent.length === 0) return null;
  // The milder words, that the replies may have been sent, need a clientId on every unsent one.
  // With two of three carrying an id, the link says 未送出.
  return (
    <Button variant="link" onClick={() => onOpen()}>
      <ConversationIcon name="thread" />
      {count} 則回覆
      {unsent.length > 0 && (
        <span className="text-danger-ink">
          {unsent.every((each) => each.message.clientId) ? '可能已送出' : '未送出'}
        </span>
      )}
    </Button>
  );
}

/** The conversation and the slot elements are new objects with every new message, so their contents are compared. */
function drawsTheSame(old: MessageItemProps, next: MessageItemProps): boolean {
  // The names of both sides are joined, so a prop that is present on one side only, such as an
  // aiFooter that was just removed, is compared too.
  const names = Object.keys({ ...old, ...next }) as (keyof MessageItemProps)[];
  return names.every((name) => {
    const [before, after] = [old[name], next[name]];
    // Most props must pass here. A message changed in place is still the same object and would not
    // be drawn again, so every change needs a new message object.
    if (before === after) return true;
    // A missing conversation and one that is null count as equal, since both give undefined for
    // the two fields.
    if (name === 'conversation') {
      return (
        old.conversation?.type === next.conversation?.type &&
        old.conversation?.external_platform === next.conversation?.external_platform
      );
    }
    // A new object with the same callbacks counts as equal, but a single callback made anew in
    // each render would draw every row again.
    if (name === 'peopleChat') return shallow(before, after);
    // Two slot elements are equal if their type, key and props agree one level deep. A slot with a
    // freshly made element among its props therefore differs each time. Values that are not
    // elements and not identical end up here as different.
    return (
      isValidElement(before) &&
      isValidElement(after) &&
      before.type === after.type &&
      before.key === after.key &&
      shallow(before.props, after.props)
    );
  });
}
