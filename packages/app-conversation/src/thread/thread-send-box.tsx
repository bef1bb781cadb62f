/*
 * Draws the box for writing a reply to one parent message. The sending state and the send function
 * come from the thread store and the online flag from the conversation's chat store, while the
 * conversation itself serves only for scheduling and for the owner of the input.
 */
import { MessageInput } from '@velmora/app-shared/conversation/send-box/message-input';
import type { SubmitBox } from '@velmora/app-shared/conversation/send-box/use-box-send';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { useConversationChat, useThread } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { conversationOwner } from '../main-area/conversation-owner';
import { ScheduleSendMenu } from '../scheduled/schedule-send-menu';
import { ScheduledLine } from '../scheduled/scheduled-line';

export interface ThreadSendBoxProps {
  /** Null if the conversation is closed. Nothing can be scheduled then. */
  conversation: Conversation | null;
  /**
   * It also names the input's `place` and `keptAs`, so each thread has its own.
   */
  parentId: string;
  onHeightChange: () => void;
}

export function ThreadSendBox({ conversation, parentId, onHeightChange }: ThreadSendBoxProps) {
  const sending = useThread((state) => state.sending);
  const sendReply = useThread((state) => state.sendReply);
  const online = useConversationChat((state) => state.online);

  // Without a conversation there is no id to schedule for, so the input gets no menu at all.
  const sendMenu = conversation
    ? (box: SubmitBox) => (
        <ScheduleSendMenu box={box} target={{ conversationId: conversation.id, parentId }} />
      )
    : undefined;

  // The key changes with the parent message, so React mounts a new input for another thread and
  // does not carry the old one's state over.
  return (
    <div key={parentId} className="shrink-0 px-4 pb-5">
      {conversation && <ScheduledLine conversation={conversation} parentId={parentId} />}
      <MessageInput
        place={parentId}
        keptAs={parentId}
        owner={conversation && conversationOwner(conversation)}
        sending={sending}
        online={online}
        onSend={sendReply}
        onInputHeightChange={onHeightChange}
        sendMenu={sendMenu}
      />
    </div>
  );
}
