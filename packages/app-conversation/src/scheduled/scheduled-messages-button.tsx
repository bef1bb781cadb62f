/*
 * Gives access to the scheduled messages of all chats from one button. The button reads the store
 * for its number and its red dot, and mounts the list when pressed. From a row of that list the
 * person is taken to the chat, and for a reply also to its thread.
 */
import { ConversationIcon } from '@velmora/app-shared/conversation/conversation-icon';
import { heldRows, type Read } from '@velmora/core/async/read';
import { waitingCount } from '@velmora/core/conversation/scheduled/scheduled-lists';
import type { ScheduledMessage } from '@velmora/core/conversation/scheduled/scheduled-message';
import { SCHEDULED_MESSAGES_WORDS } from '@velmora/core/conversation/scheduled/scheduled-words';
import {
  useConversationChatStores,
  useConversationList,
  useScheduledMessages,
} from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useState } from 'react';
import { ScheduledMessageListDialog } from './scheduled-message-list-dialog';

/**
 * The clock button above the conversation list. It shows how many messages of all chats wait to be sent, and opens
 * their list.
 */
export function ScheduledMessagesButton() {
  const messages = useScheduledMessages((state) => state.messages);
  // False until the messages were read for the first time. The list needs it, because no messages
  // before that means "not read yet" and not "none".
  const isKnown = useScheduledMessages((state) => state.isKnown);
  const [isListOpen, setListOpen] = useState(false);
  const waiting = waitingCount(messages);
  // Shown as a dot and in the description, apart from the number, because a failed message needs
  // the person's attention.
  const hasUnsent = messages.some(({ status }) => status === 'unsent');

  return (
    <>
      <Tooltip content={SCHEDULED_MESSAGES_WORDS}>
        <IconButton
          label={SCHEDULED_MESSAGES_WORDS}
          aria-description={`${waiting} 則等待送出${hasUnsent ? '，有訊息未送出' : ''}`}
          className="relative w-auto gap-1 px-1.5 text-xs tabular-nums"
          onClick={() => setListOpen(true)}
        >
          <ConversationIcon name="clock" />
          {/* The number is rendered by the style sheet, so that it is not part of the button's name. */}
          {waiting > 0 && (
            <span
              data-test="waiting-count"
              data-count={waiting}
              className="after:content-[attr(data-count)]"
            />
          )}
          {hasUnsent && (
            <span
              data-test="unsent-dot"
              className="absolute top-0.5 right-0.5 size-1.5 rounded-full bg-danger"
            />
          )}
        </IconButton>
      </Tooltip>
      {isListOpen && (
        <ListOfEveryChat messages={heldRows(messages, isKnown)} onClose={() => setListOpen(false)} />
      )}
    </>
  );
}

/**
 * A component of its own, so that the subscription to the conversation list exists only while the
 * dialog is open. Otherwise the button would render again whenever a conversation changes.
 */
function ListOfEveryChat({
  messages,
  onClose,
}: {
  messages: Read<readonly ScheduledMessage[]>;
  onClose: () => void;
}) {
  const { chat, thread } = useConversationChatStores();
  const conversations = useConversationList((state) => state.conversations);
  // Finds nothing for a chat that the person has left; the list then shows general words instead
  // of a title.
  const chatOf = ({ conversationId }: ScheduledMessage) =>
    conversations.find(({ id }) => id === conversationId);

  function openChatOf(message: ScheduledMessage): void {
    const conversation = chatOf(message);
    // There is no chat to go to. The list has already closed by now, so a press on such a row does
    // nothing more than that.
    if (!conversation) return;
    // The chat is selected before its thread is asked for, as a change of chat takes an open
    // thread off the screen. Neither call is waited for.
    void chat.getState().selectConversation(conversation);
    if (message.parentId) void thread.getState().openThreadById(conversation.id, message.parentId);
  }

  return (
    <ScheduledMessageListDialog
      messages={messages}
      chatOf={chatOf}
      onOpenRow={openChatOf}
      onClose={onClose}
    />
  );
}
