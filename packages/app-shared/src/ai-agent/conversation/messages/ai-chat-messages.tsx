/*
 * Connects the stores of the AI chat to the general message list. It reads the messages and the
 * open conversation, derives the extras of each message and the processing state from them, and
 * passes everything down as props. The same messages also go to the speech hook, and a message
 * that should be shown is scrolled to through the list's handle. Above the messages, a line can
 * name the conversation that this one continues and open it.
 */
import type { ContinuedFromLine as Line } from '@velmora/core/ai-agent/conversation/continued-from';
import { aiProcessingLineOf } from '@velmora/core/ai-agent/reply/processing-line';
import type { WorkStatusLine } from '@velmora/core/ai-agent/task/work-status';
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import { useAiChat, useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import {
  useQuestionsIn,
  useWantedQuestion,
} from '@velmora/hooks/ai-agent/chat/approval/use-waiting-questions';
import { useContinuedFrom } from '@velmora/hooks/ai-agent/chat/list/use-continued-from';
import { useMessageToShow } from '@velmora/hooks/ai-agent/chat/messages/use-message-to-show';
import { useToolCallDetailSource } from '@velmora/hooks/ai-agent/chat/messages/use-tool-call-detail-source';
import { isAnsweringOnScreen } from '@velmora/hooks/ai-agent/chat/streams/ai-answer';
import { useAiMessages } from '@velmora/hooks/ai-agent/chat/visit/visit-store-hooks';
import { useSpokenMessages } from '@velmora/hooks/conversation/use-spoken-messages';
import { ToolCallDetailContext } from '@velmora/hooks/conversation/use-tool-call-detail';
import type { RefObject } from 'react';
import { useStore } from 'zustand';
import { MessageList, type MessageListHandle } from '../../../conversation/list/message-list';
import { useAiSendBoxPlace } from '../send-box/use-ai-send-box-place';
import { useMessageExtras } from './use-message-extras';
import { WorkStatus } from './work-status';

export interface AiChatMessagesProps {
  messageList: RefObject<MessageListHandle | null>;
  agents: readonly OfferedAgent[];
  /**
   * An empty array means that there is no work to report. One line is enough to replace the list's
   * own processing content.
   */
  workStatus: readonly WorkStatusLine[];
}

/**
 * The messages are read here and not in the chat area, so that a streaming reply renders neither the header nor the
 * send box again.
 */
export function AiChatMessages({ messageList, agents, workStatus }: AiChatMessagesProps) {
  const activeConversation = useAiChat((state) => state.activeConversation);
  const isDraft = useAiChat((state) => state.isDraft);
  const selectedAgent = useAiChat((state) => state.selectedAgent);
  const aiProcessing = useAiChat(isAnsweringOnScreen);
  const openLightbox = useAiChat((state) => state.openLightbox);
  const messages = useAiMessages((state) => state.messages);
  const loading = useAiMessages((state) => state.loading);
  const continuedFrom = useContinuedFrom(agents);
  const extras = useMessageExtras(messages, agents);
  // Without an active conversation the hook is asked with null, since hooks cannot be skipped.
  const isAsking = useQuestionsIn(activeConversation?.id ?? null).length > 0;
  useWantedQuestion();
  const { currentUser } = useAiChatStores().parts;
  useSpokenMessages({
    messages,
    loading,
    conversationId: activeConversation?.id,
    currentUserId: currentUser.id,
    agents,
  });
  // The handle is read when the callback runs, not during rendering, when the ref may still be
  // empty. If no list is mounted, the call does nothing.
  useMessageToShow((id) => messageList.current?.scrollToMessage(id, { opening: true }));

  const workStatusShown = workStatus.length > 0;
  // Only whether this is null matters below. With two work lines, aiProcessing is true whatever
  // the result is; with no work lines, it is true only if the result is not null.
  const replyLine = aiProcessingLineOf({ workStatusShown, aiProcessing, messages });

  // Two hooks are called inside this markup, so it must not become conditional, nor may an early
  // return be put before it.
  return (
    <ToolCallDetailContext value={useToolCallDetailSource()}>
      <MessageList
        {...extras}
        ref={messageList}
        messages={messages}
        loading={loading}
        conversation={activeConversation}
        senderContext={{ isDraftAIConversation: isDraft, selectedAgent, activeConversation, agents }}
        aiProcessing={workStatusShown || replyLine !== null}
        processing={workStatusShown ? <WorkStatus lines={workStatus} /> : undefined}
        isAsking={isAsking}
        onOpenPictures={openLightbox}
        unsentPlace={useAiSendBoxPlace()}
        header={continuedFrom && <ContinuedFromLine line={continuedFrom} />}
      />
    </ToolCallDetailContext>
  );
}

/** Names the conversation that this one continues. It is a link while that conversation exists. */
function ContinuedFromLine({ line }: { line: Line }) {
  const { chat, list } = useAiChatStores();
  // Subscribing to the list turns the button into plain text as soon as the source is no longer
  // found there. The chat store is read only at the press.
  const source = useStore(list, (state) => state.conversations.find(({ id }) => id === line.sourceId));

  return (
    <p data-test="continued-from" className="flex justify-center text-xs/6 text-muted">
      {source ? (
        <button
          type="button"
          onClick={() => void chat.getState().selectConversation(source)}
          className="cursor-pointer truncate rounded-full border border-edge px-3 transition-colors hover:bg-surface-hover hover:text-ink"
        >
          {line.words}
        </button>
      ) : (
        line.words
      )}
    </p>
  );
}
