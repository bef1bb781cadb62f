/*
 * Shows the open conversation, or else a new chat that is still being created, or else the empty
 * state. Header, message list and send box do not know each other: this component holds the list's
 * handle and gives the other two callbacks that scroll it. A search result scrolls to its message,
 * sending forces the list to the bottom, and a change in the box's height uses the milder call
 * that respects a reader who has scrolled up.
 */
import type { MessageListHandle } from '@velmora/app-shared/conversation/list/message-list';
import { keepFocusInText } from '@velmora/app-shared/editor/keep-focus';
import { cn } from '@velmora/core/look/cn';
import { useConversationChat } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { useRef } from 'react';
import { ConversationHeader } from './conversation-header';
import { ConversationMessages } from './conversation-messages';
import { ConversationSendBox } from './conversation-send-box';
import { NewChatArea } from './new-chat-area';
import { NoConversationOpen } from './no-conversation-open';

export interface ConversationMainAreaProps {
  /** On a narrow screen, an open panel replaces this area. */
  panelBesideOpen: boolean;
  /**
   * Goes to the header only, so it has no effect unless a conversation is open.
   */
  showCustomerPanel: boolean;
  onToggleCustomerPanel: () => void;
  onOpenMobileSidebar: () => void;
  onCreateInternalConversation: () => void;
}

export function ConversationMainArea(props: ConversationMainAreaProps) {
  const conversation = useConversationChat((state) => state.activeConversation);
  const newChat = useConversationChat((state) => state.newChat);
  // Null while no list is mounted, which is why the callbacks use `?.` and then do nothing. They
  // read it when called, so they reach the list that is mounted at that time.
  const messageList = useRef<MessageListHandle>(null);

  return (
    <div
      className={cn('flex min-w-0 flex-1 flex-col', props.panelBesideOpen && 'max-lg:hidden')}
      onMouseDown={keepFocusInText}
    >
      {conversation ? (
        <>
          <ConversationHeader
            conversation={conversation}
            showCustomerPanel={props.showCustomerPanel}
            onToggleCustomerPanel={props.onToggleCustomerPanel}
            onOpenMobileSidebar={props.onOpenMobileSidebar}
            onScrollToMessage={(id, options) => messageList.current?.scrollToMessage(id, options)}
          />
          <ConversationMessages conversation={conversation} ref={messageList} />
          <ConversationSendBox
            conversation={conversation}
            onSend={() => messageList.current?.forceScrollToBottom()}
            onHeightChange={() => messageList.current?.scrollToBottom()}
          />
        </>
      ) : newChat ? (
        <NewChatArea key={newChat.box} newChat={newChat} onOpenMobileSidebar={props.onOpenMobileSidebar} />
      ) : (
        <NoConversationOpen
          onOpenMobileSidebar={props.onOpenMobileSidebar}
          onCreateInternalConversation={props.onCreateInternalConversation}
        />
      )}
    </div>
  );
}
