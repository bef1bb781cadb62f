/*
 * Draws the messages of a thread: the first message in a box of limited height, and each reply
 * with its attachments and its toolbar. Both wrap the same ThreadMessage, which lays out the
 * avatar, name, time and reactions and takes the body as children. Reactions and the emoji picker
 * are left to the caller's callbacks. The only state here is whether a sender's picture failed.
 */
import {
  MessageAttachments,
  type OpenPictures,
} from '@velmora/app-shared/conversation/attachments/message-attachments';
import { MessageAvatar } from '@velmora/app-shared/conversation/avatars/message-avatar';
import { MessageToolbar } from '@velmora/app-shared/conversation/message/message-toolbar';
import { MessageReactions } from '@velmora/app-shared/conversation/reactions/message-reactions';
import { MessageText } from '@velmora/app-shared/conversation/text/message-text';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { formatTime } from '@velmora/core/time/time-words';
import type { Message } from '@velmora/core/conversation/message';
import { mentionNamesOf } from '@velmora/core/conversation/message-mentions';
import type { SenderKind } from '@velmora/core/conversation/sender-types';
import type { ActionMenuRow } from '@velmora/core/form/action-menu-row';
import { useState, type ReactNode } from 'react';

/**
 * These props describe one message. The callbacks are not given a message id, so the caller has to
 * bind them to that same message.
 */
export interface ThreadMessageProps {
  /** Used to show the platform of a customer. */
  conversation: Conversation | null;
  senderName: string;
  senderAvatarUrl: string | null;
  senderKind: SenderKind;
  onToggleReaction: (emoji: string, reacted: boolean) => void;
  /** Called with the rectangle of the pressed button. */
  onOpenEmojiPicker: (box: DOMRect) => void;
}

/**
 * Draws the text alone, without the message's attachments.
 */
export function ThreadFirstMessage({ message, ...props }: ThreadMessageProps & { message: Message }) {
  return (
    // A long message scrolls by itself, because it would otherwise push the replies and the send box out of the window.
    <div className="max-h-1/3 shrink-0 overflow-y-auto border-b border-line bg-surface-4 px-4 py-3 -outline-offset-2">
      <ThreadMessage message={message} {...props}>
        <MessageText text={message.content} mentions={mentionNamesOf(message)} />
      </ThreadMessage>
    </div>
  );
}

export interface ThreadReplyItemProps extends ThreadMessageProps {
  reply: Message;
  /**
   * Decides about the whole toolbar: when it is false, moreActions are not shown either.
   */
  showEmojiButton: boolean;
  onOpenPictures: OpenPictures;
  moreActions: readonly ActionMenuRow[];
}

/**
 * onOpenEmojiPicker stays in props because it is needed twice, by the toolbar and by the reactions
 * inside ThreadMessage.
 */
export function ThreadReplyItem({
  reply,
  showEmojiButton,
  onOpenPictures,
  moreActions,
  ...props
}: ThreadReplyItemProps) {
  return (
    <div data-test="thread-reply" className="group/message relative">
      <ThreadMessage message={reply} {...props}>
        <MessageText text={reply.content} />
        <MessageAttachments pics={reply.pics} files={reply.files} onOpenPictures={onOpenPictures} />
      </ThreadMessage>
      {/* The buttons come after the reply, so that the Tab key and a screen reader go from the reply to them. */}
      {showEmojiButton && (
        <MessageToolbar showThread={false} onReact={props.onOpenEmojiPicker} moreActions={moreActions} />
      )}
    </div>
  );
}

/**
 * What is left in sender goes to the avatar as it is: the conversation and the sender's name,
 * picture and kind. A prop added to ThreadMessageProps ends up there too, unless it is taken out
 * here.
 */
function ThreadMessage({
  message,
  onToggleReaction,
  onOpenEmojiPicker,
  children,
  ...sender
}: ThreadMessageProps & { message: Message; children: ReactNode }) {
  const [pictureFailed, setPictureFailed] = useState(false);
  // The row of reactions, which has its own way to add an emoji, is left out until there is a
  // reaction. The first one on a reply therefore starts from the toolbar.
  return (
    <div className="flex items-start gap-3">
      <MessageAvatar
        {...sender}
        pictureFailed={pictureFailed}
        onPictureFailed={() => setPictureFailed(true)}
      />
      <div className="min-w-0 grow">
        <div className="mb-0.5 flex items-baseline gap-2">
          <span className="truncate text-sm font-semibold">{sender.senderName}</span>
          <span className="shrink-0 text-xs text-muted">{formatTime(message.created_at)}</span>
        </div>
        {children}
        {message.reactions.length > 0 && (
          <MessageReactions
            className="mt-1"
            reactions={message.reactions}
            onToggle={onToggleReaction}
            onAddEmoji={onOpenEmojiPicker}
          />
        )}
      </div>
    </div>
  );
}
