import type { SenderContext } from '@velmora/core/conversation/chat-agents';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { lineQueuedFlushAtMs } from '@velmora/core/conversation/external-reply';
import { formatDate } from '@velmora/core/time/time-words';
import type { Message } from '@velmora/core/conversation/message';
import { contentIsAttachmentAddress } from '@velmora/core/conversation/message-attachments';
import { getSenderAvatarUrl, getSenderName } from '@velmora/core/conversation/message-sender';
import {
  indexAbove,
  isThreadReply,
  showsDateAt,
  showsSenderAt,
} from '@velmora/core/conversation/screen/message-runs';
import { senderKindOf } from '@velmora/core/conversation/sender-types';
import {
  QueuedCountdownContext,
  useQueuedCountdownStore,
} from '@velmora/hooks/conversation/queued-countdown';
import { Spinner } from '@velmora/ui/status/spinner';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import {
  useCallback,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  type ReactNode,
  type Ref,
} from 'react';
import type { OpenPictures } from '../attachments/message-attachments';
import { CHAT_COLUMN_CLASS } from '../chat-column';
import { ConversationIcon } from '../conversation-icon';
import { RowsNearView } from '../../layout/rows-near-view/rows-near-view';
import { MessageItem, type PeopleChat } from '../message/message-item';
import type { UnsentMessage } from '../send-box/unsent-messages';
import { UnsentMessageItem } from '../send-box/unsent-message-item';
import { useUnsentIn } from '../send-box/use-unsent-messages';
import { unsentBelowMessages } from './unsent-below-messages';
import { stepBetweenMessages } from './step-between-messages';
import { useMessageScroll, type ScrollToMessageOptions } from './use-message-scroll';

export interface MessageListHandle {
  scrollToMessage(id: string, options?: ScrollToMessageOptions): void;
  /** Scrolls only if the person is at the bottom. */
  scrollToBottom(): void;
  forceScrollToBottom(): void;
}

/** A message is not rendered again if its slots return elements of the same type with equal props. */
export type MessageSlot = (message: Message, index: number) => ReactNode;

export interface MessageListProps {
  /** Oldest first. A message that has not changed must keep its object. */
  messages: readonly Message[];
  loading: boolean;
  conversation: Conversation | null | undefined;
  senderContext: SenderContext;
  aiProcessing?: boolean;
  /** Shown in place of the list's own "processing" line. */
  processing?: ReactNode;
  /** Whether a question in the messages waits for the person's answer. Its buttons must not move. */
  isAsking?: boolean;
  onOpenPictures: OpenPictures;
  renderApproval?: MessageSlot;
  renderAiHeader?: MessageSlot;
  renderAiFooter?: MessageSlot;
  /** If it returns an element, that is shown in place of the message. */
  renderInPlace?: (message: Message) => ReactNode;
  peopleChat?: PeopleChat;
  /** The place of the send box whose unsent messages are shown among the others. */
  unsentPlace?: string;
  /** Shown above the first message. */
  header?: ReactNode;
  ref?: Ref<MessageListHandle>;
}

const USUAL_MESSAGE_HEIGHT = 64;
/** A smooth scroll to a message misses it if it passes messages whose heights are only guessed. */
const NEAR_MESSAGE_PX = 1500;

/** The messages of one conversation. It fills the remaining height of a flex column. */
export function MessageList({
  messages,
  loading,
  conversation,
  senderContext,
  aiProcessing = false,
  processing,
  isAsking = false,
  onOpenPictures,
  renderApproval,
  renderAiHeader,
  renderAiFooter,
  renderInPlace,
  peopleChat,
  unsentPlace,
  header,
  ref,
}: MessageListProps) {
  const { setContainer, handleScroll, highlightedId, scrollToMessage, scrollToBottom, forceScrollToBottom } =
    useMessageScroll({ conversationId: conversation?.id });
  const countdown = useQueuedCountdownStore(
    useMemo(() => lineQueuedFlushAtMs(messages, conversation), [messages, conversation]),
  );

  // A message far from the view is rendered first, and then scrolled to. One that was found by a search may not have
  // synced yet. It is scrolled to when it arrives, unless the person has scrolled, sent something or left the
  // conversation.
  const [scrollTarget, setScrollTarget] = useState<({ id: string } & ScrollToMessageOptions) | null>(null);
  const isTargetListed = useMemo(
    () => scrollTarget !== null && messages.some(({ id }) => id === scrollTarget.id),
    [messages, scrollTarget],
  );
  const reached = useRef(scrollTarget);
  useLayoutEffect(() => {
    if (!scrollTarget || !isTargetListed || reached.current === scrollTarget) return;
    reached.current = scrollTarget;
    scrollToMessage(scrollTarget.id, scrollTarget);
  }, [scrollTarget, isTargetListed, scrollToMessage]);
  useLayoutEffect(() => () => setScrollTarget(null), [conversation?.id]);
  useImperativeHandle(
    ref,
    () => ({
      scrollToMessage: (id, options) => setScrollTarget({ id, ...options }),
      scrollToBottom,
      forceScrollToBottom() {
        setScrollTarget(null);
        forceScrollToBottom();
      },
    }),
    [scrollToBottom, forceScrollToBottom],
  );

  const unsent = useUnsentIn(unsentPlace);
  const unsentBelow = useMemo(
    () => unsentBelowMessages(unsent, messages, (message) => !isThreadReply(message)),
    [unsent, messages],
  );
  const drawUnsent = (each: UnsentMessage) => (
    <UnsentMessageItem key={each.sentAt} unsent={each} onOpenPictures={onOpenPictures} />
  );

  const wordsOf = useCallback(
    (message: Message, before: Message | undefined) =>
      isThreadReply(message) || renderInPlace?.(message) ? '' : wordsOfMessage(message, before),
    [renderInPlace],
  );
  const newest = messages.findLast((message) => !isThreadReply(message) && !renderInPlace?.(message));
  const drawMessage = (message: Message, index: number) => {
    const above = indexAbove(messages, index);
    return (
      <>
        {showsDateAt(messages, index) && <DateSeparator createdAt={message.created_at} />}
        {renderInPlace?.(message) || (
          <MessageItem
            message={message}
            conversation={conversation}
            senderName={getSenderName(message, senderContext)}
            senderAvatarUrl={getSenderAvatarUrl(message, conversation)}
            senderKind={senderKindOf(message)}
            // An element in place of a message names no sender, so the next message always does.
            showSender={showsSenderAt(messages, index) || Boolean(renderInPlace?.(messages[above]!))}
            showToolbar={conversation?.type === 'internal'}
            isTabStop={message === newest}
            isHighlighted={message.id === highlightedId}
            onOpenPictures={onOpenPictures}
            approval={renderApproval?.(message, index)}
            aiHeader={renderAiHeader?.(message, index)}
            aiFooter={renderAiFooter?.(message, index)}
            peopleChat={peopleChat}
          />
        )}
        {unsentBelow.get(message)?.map(drawUnsent)}
      </>
    );
  };

  const isEmpty = messages.length === 0;
  return (
    <QueuedCountdownContext value={countdown}>
      <TooltipBox>
        <div
          ref={setContainer}
          data-test="message-list-scroll"
          className="min-h-0 flex-1 overflow-x-hidden overflow-y-auto -outline-offset-2"
          onScroll={handleScroll}
          onWheel={() => setScrollTarget(null)}
          onPointerDown={() => setScrollTarget(null)}
          onKeyDown={stepBetweenMessages}
        >
          <div className={`${CHAT_COLUMN_CLASS} flex min-h-full flex-col justify-end pt-6 pb-4`}>
            {!isEmpty && header}
            {isEmpty && loading && <Spinner size="8" className="m-auto" />}
            <RowsNearView
              as="div"
              rows={messages}
              wordsOf={wordsOf}
              usualHeight={USUAL_MESSAGE_HEIGHT}
              nearPx={NEAR_MESSAGE_PX}
              // Tab always reaches the newest message.
              kept={[
                newest?.id,
                scrollTarget?.id,
                ...Array.from(unsentBelow.keys(), (message) => message?.id),
              ]}
            >
              {(message, index) => (
                // A sent message keeps its key when the synced row replaces it, so that its pictures don't flash.
                <div key={message.realId ?? message.id} data-row-id={message.id} className="flow-root">
                  {!isThreadReply(message) && drawMessage(message, index)}
                </div>
              )}
            </RowsNearView>
            <RoomBelow keptFor={isAsking ? conversation?.id : undefined}>
              {aiProcessing && (processing ?? <ProcessingLine />)}
            </RoomBelow>
            {unsentBelow.get(null)?.map(drawUnsent)}
            {isEmpty && !loading && unsent.length === 0 && <EmptyLine />}
          </div>
        </div>
      </TooltipBox>
    </QueuedCountdownContext>
  );
}

/** The text of a message for the Find Bar. It names the sender only if the message above has another. */
function wordsOfMessage(message: Message, before: Message | undefined): string {
  const { sender, content, files } = message;
  const name = sender?.id === before?.sender?.id ? undefined : sender?.name;
  return [name, contentIsAttachmentAddress(message) ? undefined : content, ...files.map((file) => file.name)]
    .filter(Boolean)
    .join(' ')
    .replace(/\s+/g, ' ');
}

function DateSeparator({ createdAt }: { createdAt: string }) {
  return (
    <p
      data-test="date-separator"
      className="mx-auto mt-5 mb-1 w-fit rounded-full bg-surface-hover px-3 text-xs/6 text-muted"
    >
      {formatDate(createdAt)}
    </p>
  );
}

/** The space for lines below the messages. While `keptFor` is set it never shrinks, so that nothing above it moves. */
function RoomBelow({ keptFor, children }: { keptFor: string | undefined; children: ReactNode }) {
  const room = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => () => void room.current?.style.removeProperty('min-height'), [keptFor]);
  useLayoutEffect(() => {
    if (keptFor) room.current!.style.minHeight = `${room.current!.offsetHeight}px`;
  });
  return (
    <div ref={room} className="flex flex-col justify-end">
      {children}
    </div>
  );
}

function ProcessingLine() {
  return (
    <p role="status" className="mt-2 flex items-center gap-2 pl-10 text-sm text-muted sm:pl-11">
      <Spinner size="4" tone="quiet" />
      AI 正在回覆中，請稍候...
    </p>
  );
}

function EmptyLine() {
  return (
    <div className="m-auto flex flex-col items-center gap-3 text-muted">
      <ConversationIcon name="chat-bubble" size="16" className="stroke-1 text-edge" />
      <p>開始對話吧！</p>
    </div>
  );
}
