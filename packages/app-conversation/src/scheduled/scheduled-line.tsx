/*
 * Counts the scheduled messages that belong to one send box and opens a list of just these. The
 * messages of all chats come from the store and are narrowed to the thread or the chat on each
 * render, so the line and the open list follow a sync together.
 */
import { loadedRead } from '@velmora/core/async/read';
import { ConversationIcon } from '@velmora/app-shared/conversation/conversation-icon';
import type { Conversation } from '@velmora/core/conversation/conversation';
import {
  scheduledInChat,
  scheduledInThread,
  scheduledLineCounts,
} from '@velmora/core/conversation/scheduled/scheduled-lists';
import { scheduledLineWords } from '@velmora/core/conversation/scheduled/scheduled-words';
import { useScheduledMessages } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { Button } from '@velmora/ui/button/button';
import { useState } from 'react';
import { ScheduledMessageListDialog } from './scheduled-message-list-dialog';

export interface ScheduledLineProps {
  conversation: Conversation;
  /** Given only above the send box of a thread. */
  parentId?: string;
}

/** Shown above a send box while messages from it are scheduled. It opens their list. */
export function ScheduledLine({ conversation, parentId }: ScheduledLineProps) {
  const all = useScheduledMessages((state) => state.messages);
  const [isListOpen, setListOpen] = useState(false);
  // A scheduled reply counts in its thread and not in the chat around it, so the two send boxes do
  // not show the same message twice.
  const messages = parentId ? scheduledInThread(all, parentId) : scheduledInChat(all, conversation.id);
  const { count, unsent } = scheduledLineWords(scheduledLineCounts(messages));

  // The list does not depend on the number of messages. When the last one is sent or deleted, the
  // line goes away but the open list stays and says that it is empty.
  return (
    <>
      {messages.length > 0 && (
        <Button variant="link" className="mb-1 flex text-xs" onClick={() => setListOpen(true)}>
          <ConversationIcon name="clock" size="3.5" />
          <span>
            {count}
            {unsent && <span className="text-danger-ink"> · {unsent}</span>}
          </span>
        </Button>
      )}
      {isListOpen && (
        <ScheduledMessageListDialog
          messages={loadedRead(messages)}
          chatOf={() => conversation}
          onClose={() => setListOpen(false)}
        />
      )}
    </>
  );
}
