/*
 * Draws the inside of one message: typing dots while nothing has arrived, the error alone if a
 * failed message has no parts, and otherwise the reply's parts or its thinking and content,
 * followed by any error and approval.
 */
import { replyPartsOf } from '@velmora/core/ai-agent/reply/reply-parts';
import { thinkingOf } from '@velmora/core/ai-agent/reply/thinking';
import type { Message } from '@velmora/core/conversation/message';
import { StatusText } from '@velmora/ui/form/status-text';
import { TypingDots } from '@velmora/ui/status/typing-dots';
import type { ReactNode } from 'react';
import { MessageThinking } from '../reply/message-thinking';
import { ReplyPartsBody } from '../reply/reply-parts-body';
import { MessageContent } from './message-content';

export function MessageBody({ message, approval }: { message: Message; approval?: ReactNode }) {
  const parts = replyPartsOf(message);
  // An empty list of parts counts as nothing to show yet, so the dots stay until the first part.
  if (message.isTyping && !parts?.length) return <TypingDots />;
  const failure = message.failed && (
    <StatusText tone="error" className="my-1 w-fit rounded-md bg-danger-wash px-3 py-1.5 wrap-anywhere">
      {message.content}
    </StatusText>
  );
  // Without parts the error is already the message's content, so going on would pass that content
  // to `MessageContent` as well. The approval is left out here. An empty list is truthy and goes
  // on.
  if (failure && !parts) return failure;
  return (
    <>
      {parts ? (
        <ReplyPartsBody message={message} parts={parts} />
      ) : (
        <>
          <MessageThinking text={thinkingOf(message)} live={message.isThinking === true} />
          <MessageContent message={message} />
        </>
      )}
      {failure}
      {approval}
    </>
  );
}
