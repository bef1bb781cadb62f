import { replyPartsOf } from '@velmora/core/ai-agent/reply/reply-parts';
import { thinkingOf } from '@velmora/core/ai-agent/reply/thinking';
import type { Message } from '@velmora/core/conversation/message';
import type { ReactNode } from 'react';
import { MessageThinking } from '../reply/message-thinking';
import { ReplyPartsBody } from '../reply/reply-parts-body';
import { MessageContent } from './message-content';

const DOT_DELAYS = ['-0.32s', '-0.16s', '0s'];

export function MessageBody({ message, approval }: { message: Message; approval?: ReactNode }) {
  const parts = replyPartsOf(message);
  if (message.isTyping && !parts?.length) return <TypingDots />;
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
      {approval}
    </>
  );
}

function TypingDots() {
  return (
    <div data-test="typing-dots" className="flex h-7 items-center gap-1">
      {DOT_DELAYS.map((animationDelay) => (
        <span
          key={animationDelay}
          className="size-1.5 animate-bounce rounded-full bg-muted [animation-duration:1.4s]"
          style={{ animationDelay }}
        />
      ))}
    </div>
  );
}
