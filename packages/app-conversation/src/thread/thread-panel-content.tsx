/*
 * Renders an open thread from top to bottom: header, first message, number of replies, the
 * scrolling replies and the send box. Replies that were not sent are drawn between the others.
 * propsOf prepares the sender and the callbacks of a message, for the first message and the
 * replies alike. Before either is drawn, renderInPlace may put something else in its place. The
 * picker and the dialogs come from the hooks and have to be rendered here, or they would never
 * appear.
 */
import { useMessageMoreActions } from '@velmora/app-shared/conversation/blocks/use-message-more-actions';
import { ConversationIcon } from '@velmora/app-shared/conversation/conversation-icon';
import { useMessageScroll } from '@velmora/app-shared/conversation/list/use-message-scroll';
import { unsentBelowMessages } from '@velmora/app-shared/conversation/list/unsent-below-messages';
import { UnsentMessageItem } from '@velmora/app-shared/conversation/send-box/unsent-message-item';
import type { UnsentMessage } from '@velmora/app-shared/conversation/send-box/unsent-messages';
import { useUnsentIn } from '@velmora/app-shared/conversation/send-box/use-unsent-messages';
import { useMessageReactions } from '@velmora/app-shared/conversation/reactions/use-message-reactions';
import type { Message } from '@velmora/core/conversation/message';
import { getSenderAvatarUrl, getSenderName } from '@velmora/core/conversation/message-sender';
import { isOptimisticMessage } from '@velmora/core/conversation/optimistic-message';
import { senderKindOf } from '@velmora/core/conversation/sender-types';
import { noneWords, READING, loadedRead } from '@velmora/core/async/read';
import {
  useConversationChat,
  useConversationChatStores,
  useThread,
} from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { ReadLine } from '@velmora/ui/status/read-line';
import { Fragment } from 'react';
import { useStore } from 'zustand';
import { PanelHeader } from '../frame/panel-header';
import { ThreadFirstMessage, ThreadReplyItem, type ThreadMessageProps } from './thread-messages';
import { ThreadSendBox } from './thread-send-box';

/**
 * The replies are drawn in the order of the array, so they must already be sorted.
 */
export interface Thread {
  parent: Message;
  replies: readonly Message[];
}

export function ThreadPanelContent({ thread: { parent, replies } }: { thread: Thread }) {
  const stores = useConversationChatStores();
  const { http, agents, currentUser } = stores.parts;
  // Null if changing the tab has closed the conversation but not its thread. Nothing of another conversation may be
  // used.
  const conversation = useConversationChat(({ activeConversation: open }) =>
    open?.id === parent.conversation_id ? open : null,
  );
  // While this is true, replies may hold nothing but a reply just sent, so its length is not the
  // size of the thread. With 3 saved replies and a new one, the panel shows the parent's count of
  // 3 and not 1.
  const loading = useThread((state) => state.loading);
  // This subscribes to the blocks, so that blocking or unblocking somebody renders the messages
  // again.
  const blocks = useStore(stores.blocks);
  const unsent = useUnsentIn(parent.id);
  // Maps a reply to the unsent messages drawn right below it, and null to those drawn after the
  // last reply. The lookup goes by identity, so it has to be built from the same reply objects
  // that are rendered.
  const unsentBelow = unsentBelowMessages(unsent, replies);
  // An unsent reply counts as content. A thread that has only a failed reply does not claim to be
  // empty.
  const isEmpty = replies.length === 0 && unsent.length === 0;
  // The time of sending is the key, so it must differ between unsent messages that are drawn at
  // the same place.
  const drawUnsent = (each: UnsentMessage) => (
    <UnsentMessageItem key={each.sentAt} unsent={each} onOpenPictures={stores.chat.getState().openLightbox} />
  );

  // A send box that grows takes height from the list above it, which is why scrollToBottom is
  // called when its height changes.
  const { setContainer, handleScroll, scrollToBottom } = useMessageScroll();
  const { openPicker, toggleReaction, picker } = useMessageReactions({
    http,
    personId: currentUser.id,
    reader: stores.chat.getState().localChatStore,
  });
  const { moreActionsOf, renderInPlace, dialogs } = useMessageMoreActions(conversation, {
    http,
    currentUserId: currentUser.id,
    blocks,
  });

  // The conversation may be null here. The sender's name and picture are then worked out without
  // it.
  const propsOf = (message: Message): ThreadMessageProps => ({
    conversation,
    senderName: getSenderName(message, {
      isDraftAIConversation: false,
      activeConversation: conversation,
      agents,
    }),
    senderAvatarUrl: getSenderAvatarUrl(message, conversation),
    senderKind: senderKindOf(message),
    onToggleReaction: (emoji, reacted) => toggleReaction(message.id, emoji, reacted),
    onOpenEmojiPicker: (box) => openPicker(box, message.id),
  });

  // A reply is keyed by its realId if it has one, so an entry that gets another id but keeps its
  // realId also keeps its element and state. The toolbar needs an internal conversation and a
  // reply that is no longer optimistic. During loading, an empty thread has its reading line in
  // the middle, and one with content has it above the replies.
  return (
    <>
      <PanelHeader icon="thread" title="回覆串" onClose={stores.thread.getState().closeThread} />
      {renderInPlace(parent) || <ThreadFirstMessage key={parent.id} message={parent} {...propsOf(parent)} />}
      <p className="shrink-0 px-4 pt-3 text-xs text-muted">
        {loading ? (parent.thread?.replies_count ?? 0) : replies.length} 則回覆
      </p>
      <div
        ref={setContainer}
        data-test="thread-replies"
        className="min-h-0 flex-1 overflow-x-hidden overflow-y-auto -outline-offset-2"
        onScroll={handleScroll}
      >
        <div className="flex min-h-full flex-col gap-3 px-4 pt-5 pb-3">
          {/* A reply that was just sent is shown at once. Without this line, it would look like the whole thread. */}
          {loading && !isEmpty && <ReadLine centered read={READING} none={null} />}
          {replies.map((reply) => (
            <Fragment key={reply.realId ?? reply.id}>
              {renderInPlace(reply) || (
                <ThreadReplyItem
                  reply={reply}
                  {...propsOf(reply)}
                  showEmojiButton={conversation?.type === 'internal' && !isOptimisticMessage(reply)}
                  onOpenPictures={stores.chat.getState().openLightbox}
                  moreActions={moreActionsOf(reply)}
                />
              )}
              {unsentBelow.get(reply)?.map(drawUnsent)}
            </Fragment>
          ))}
          {unsentBelow.get(null)?.map(drawUnsent)}
          {isEmpty && (
            <div className="m-auto flex flex-col items-center gap-3">
              <ConversationIcon name="thread" size="12" className="stroke-1 text-edge" />
              <ReadLine read={loading ? READING : loadedRead(replies)} none={noneWords('尚無回覆')} />
            </div>
          )}
        </div>
      </div>
      <ThreadSendBox conversation={conversation} parentId={parent.id} onHeightChange={scrollToBottom} />
      {picker}
      {dialogs}
    </>
  );
}
