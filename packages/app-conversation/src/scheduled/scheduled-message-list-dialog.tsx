/*
 * Lists scheduled messages and carries out what is chosen in a row. Each row only calls back; the
 * requests, the toasts, the edit dialog and the question before a deletion are handled here. The
 * caller decides which messages are listed and how their chats are found, so the same list serves
 * one send box as well as all chats.
 */
import { rowsOf, type Read } from '@velmora/core/async/read';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { getDisplayTitle } from '@velmora/core/conversation/display-title';
import type { ScheduledMessage } from '@velmora/core/conversation/scheduled/scheduled-message';
import {
  CHAT_NOT_LISTED_WORDS,
  NO_SCHEDULED_MESSAGE_WORDS,
  SCHEDULED_MESSAGES_WORDS,
} from '@velmora/core/conversation/scheduled/scheduled-words';
import { metaWindowWarning } from '@velmora/core/conversation/scheduled/send-time';
import { mentionCandidates } from '@velmora/core/conversation/screen/mention-candidates';
import {
  useConversationChat,
  useConversationChatStores,
} from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { useCurrentTimeZone } from '@velmora/hooks/platform/platform-context';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { ReadLine } from '@velmora/ui/status/read-line';
import { useState } from 'react';
import { EditScheduledMessageDialog } from './edit-scheduled-message-dialog';
import { ScheduledMessageRow } from './scheduled-message-row';
import { useScheduledToasts } from './use-scheduled-toasts';

export interface ScheduledMessageListDialogProps {
  messages: Read<readonly ScheduledMessage[]>;
  /** Returns undefined for a chat that the person has left. */
  chatOf: (message: ScheduledMessage) => Conversation | undefined;
  /** Called after the list has closed. */
  onOpenRow?: (message: ScheduledMessage) => void;
  onClose: () => void;
}

/**
 * The list of scheduled messages. Every action is a request to the site, and the rows change when the result is synced.
 */
export function ScheduledMessageListDialog({
  messages: read,
  chatOf,
  onOpenRow,
  onClose,
}: ScheduledMessageListDialogProps) {
  const { parts, scheduled } = useConversationChatStores();
  const { agents, currentUser } = parts;
  // The rows that can be drawn now. `read` itself is still needed below, to tell an empty list
  // from one that is being read.
  const messages = rowsOf(read);
  // The actions are taken from the store once per render without subscribing. The rows come in
  // through the props.
  const { reschedule, sendNow, remove } = scheduled.getState();
  const online = useConversationChat((state) => state.online);
  const { settle, showSendTime } = useScheduledToasts();

  const timeZone = useCurrentTimeZone();
  // Read once when the list opens, so that the times of all rows stay in one zone while it is
  // open.
  const [zone] = useState(() => timeZone.zone());
  // Holds the message as it was when the edit was opened, which the edit dialog compares with. For
  // a reply in a thread that dialog gets no candidates, so a name in its text mentions nobody.
  const [editing, setEditing] = useState<ScheduledMessage | null>(null);
  const [deleting, setDeleting] = useState<ScheduledMessage | null>(null);

  // Returns whether the site accepted the new time, which the time menu needs to know. The toast
  // uses the zone of the pick, which can differ from the zone of the rows.
  async function move(id: string, sendAt: string, pickedIn: string): Promise<boolean> {
    const isAccepted = await settle(reschedule(id, sendAt));
    if (isAccepted) showSendTime(sendAt, pickedIn);
    return isAccepted;
  }

  const drawRow = (message: ScheduledMessage) => {
    // Undefined for a chat that was left. The row then gets general words as its name, and can
    // still be edited, moved, sent or deleted.
    const chat = chatOf(message);
    return (
      <ScheduledMessageRow
        key={message.id}
        message={message}
        chatName={chat ? getDisplayTitle(chat, agents, currentUser.id) : CHAT_NOT_LISTED_WORDS}
        zone={zone}
        online={online}
        onOpen={() => {
          // The list closes first, so the callback opens the chat without this dialog above it.
          onClose();
          onOpenRow?.(message);
        }}
        onEdit={() => setEditing(message)}
        onReschedule={(sendAt, pickedIn) => move(message.id, sendAt, pickedIn)}
        rescheduleWarningFor={(sendAt) => metaWindowWarning(chat, sendAt)}
        onSendNow={() => void settle(sendNow(message.id))}
        onDelete={() => setDeleting(message)}
      />
    );
  };

  return (
    <>
      <ModalShell title={SCHEDULED_MESSAGES_WORDS} widthClass="max-w-2xl" bodyClass="" onClose={onClose}>
        <ReadLine read={read} none={NO_SCHEDULED_MESSAGE_WORDS} centered className="py-12" />
        {messages.length > 0 && <ul className="divide-y divide-line">{messages.map(drawRow)}</ul>}
      </ModalShell>
      {editing && (
        <EditScheduledMessageDialog
          message={editing}
          candidates={editing.parentId ? [] : mentionCandidates(chatOf(editing), currentUser.id)}
          onClose={() => setEditing(null)}
        />
      )}
      {deleting && (
        <ConfirmDialog
          open
          danger
          title="要刪除這則排程訊息嗎？"
          confirmLabel="刪除"
          onConfirm={() => {
            // Closes the question without waiting for the request. `deleting` still holds the
            // message in the next line, because setting state does not change the variable of this
            // render.
            setDeleting(null);
            void settle(remove(deleting.id));
          }}
          onCancel={() => setDeleting(null)}
        />
      )}
    </>
  );
}
