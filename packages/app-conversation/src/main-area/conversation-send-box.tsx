/*
 * Joins the general message input to one conversation: who can be mentioned, whose text it is, and
 * how it is sent now or later. The conversation's id is the React key as well as the name under
 * which text is kept, so switching chats gives a fresh input that finds its own draft again. Both
 * ways of sending go through `withMentions`.
 */
import { CHAT_COLUMN_CLASS } from '@velmora/app-shared/conversation/chat-column';
import { MessageInput } from '@velmora/app-shared/conversation/send-box/message-input';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { mentionCandidates, mentionsToSend } from '@velmora/core/conversation/screen/mention-candidates';
import { mentionPaletteCollection } from '@velmora/core/conversation/screen/mention-palette-collection';
import type { ChatSend } from '@velmora/core/conversation/send-box/chat-send';
import { firstBoxes } from '@velmora/hooks/conversation/flows/create-internal-conversation';
import {
  useConversationChat,
  useConversationChatStores,
} from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { ScheduleSendMenu } from '../scheduled/schedule-send-menu';
import { ScheduledLine } from '../scheduled/scheduled-line';
import { conversationOwner } from './conversation-owner';

export interface ConversationSendBoxProps {
  conversation: Conversation;
  onSend: () => void;
  onHeightChange: () => void;
}

export function ConversationSendBox({ conversation, onSend, onHeightChange }: ConversationSendBoxProps) {
  const { parts, chat } = useConversationChatStores();
  const sending = useConversationChat((state) => state.sending);
  const online = useConversationChat((state) => state.online);
  // Boxes in which text was written before this conversation existed; the input takes that text
  // over. There is no entry for most chats, hence the empty list further down.
  const boxesBefore = useStore(firstBoxes, (boxes) => boxes[conversation.id]);

  const selfId = parts.currentUser.id;
  const candidates = useMemo(() => mentionCandidates(conversation, selfId), [conversation, selfId]);
  // Depends on `candidates`, which is memoized itself. Without that, each render would build a new
  // collection and hand the input new palettes.
  const palettes = useMemo(() => [mentionPaletteCollection(candidates)], [candidates]);

  // Works out the mentions from the final text, not from what was chosen in the palette, so a name
  // that was deleted again is not sent as a mention.
  const withMentions = (message: ChatSend) => ({
    ...message,
    mentions: mentionsToSend(message.content, candidates),
  });

  function send(message: ChatSend) {
    // Called before the site has responded, because the person may have scrolled up to read by then.
    onSend();
    // Takes the store's state at the moment of sending and returns the result to the input.
    return chat.getState().sendMessage(withMentions(message));
  }

  return (
    <div key={conversation.id} className={`${CHAT_COLUMN_CLASS} shrink-0 pb-5`}>
      <ScheduledLine conversation={conversation} />
      <MessageInput
        place={conversation.id}
        keptAs={conversation.id}
        takesOver={boxesBefore ?? []}
        owner={conversationOwner(conversation)}
        sending={sending}
        online={online}
        palettes={palettes}
        onSend={send}
        onInputHeightChange={onHeightChange}
        sendMenu={(box) => (
          <ScheduleSendMenu
            box={box}
            target={{ conversationId: conversation.id }}
            withMentions={withMentions}
          />
        )}
      />
    </div>
  );
}
