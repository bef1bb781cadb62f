import { cn } from '@velmora/core/look/cn';
import {
  isWaitingForAnswer,
  shownAssistantMessages,
} from '@velmora/core/media-editor/image-workspace/assistant-chat';
import type { PromptAssistantStore } from '@velmora/hooks/media-editor/image-workspace/prompt-assistant-store';
import { TypingDots } from '@velmora/ui/status/typing-dots';
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { AssistantAnswer } from './assistant-answer';

export function AssistantMessages({ assistant }: { assistant: PromptAssistantStore }) {
  const messages = useStore(assistant, (state) => state.messages);
  const isLoading = useStore(assistant, (state) => state.isLoading);
  return (
    <div role="log" className="flex min-h-100 grow flex-col gap-3">
      {shownAssistantMessages(messages).map(({ id, role, content }) => (
        <Bubble key={id} isOwn={role === 'user'}>
          {role === 'user' ? content : <AssistantAnswer text={content} />}
        </Bubble>
      ))}
      {isLoading && isWaitingForAnswer(messages) && (
        <Bubble isOwn={false}>
          <TypingDots />
        </Bubble>
      )}
    </div>
  );
}

function Bubble({ isOwn, children }: { isOwn: boolean; children: ReactNode }) {
  return (
    <div
      className={cn(
        'max-w-4/5 rounded-lg px-3 py-2 text-read wrap-anywhere',
        isOwn ? 'self-end bg-primary whitespace-pre-wrap text-white' : 'self-start bg-surface-press',
      )}
    >
      {children}
    </div>
  );
}
