/*
 * Shows the chat with the assistant as a column of bubbles, with the person's messages on the
 * right as plain text and answers on the left with their Markdown drawn. Messages and loading
 * state are read from the store, and typing dots stand in for an answer that has not begun to
 * show.
 */
import { cn } from '@velmora/core/look/cn';
import {
  isWaitingForAnswer,
  shownAssistantMessages,
} from '@velmora/core/media-editor/image-workspace/assistant-chat';
import {
  assistantMarkdownTokens,
  type AssistantMark,
} from '@velmora/core/media-editor/image-workspace/assistant-markdown';
import type { PromptAssistantStore } from '@velmora/hooks/media-editor/image-workspace/prompt-assistant-store';
import { TypingDots } from '@velmora/ui/status/typing-dots';
import type { ReactNode } from 'react';
import { useStore } from 'zustand';

export function AssistantMessages({ assistant }: { assistant: PromptAssistantStore }) {
  // The two fields are selected separately, so a change to another field of the store does not
  // re-render the list.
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

/**
 * Own messages keep their line breaks through whitespace-pre-wrap. Answers do not need it, because
 * their breaks arrive as tokens and become br elements.
 */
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

/** An answer with simple Markdown. Bold and other marks may overlap, so each piece of text has a list of marks. */
function AssistantAnswer({ text }: { text: string }) {
  // Holds the marks open at the current token. A start token adds its kind, and an end token
  // removes it by name: "bold-end" without its last four characters is "bold". Marks may therefore
  // close in any order.
  const open = new Set<AssistantMark>();
  const pieces: ReactNode[] = [];
  for (const [at, token] of assistantMarkdownTokens(text).entries()) {
    // Each piece needs its own copy. With a shared set, all pieces would render with whatever is
    // still open after the last token.
    if (token.kind === 'text') pieces.push(<Piece key={at} text={token.text} marks={new Set(open)} />);
    else if (token.kind === 'line-break') pieces.push(<br key={at} />);
    else if (token.kind.endsWith('-end')) open.delete(token.kind.slice(0, -4) as AssistantMark);
    else open.add(token.kind);
  }
  return pieces;
}

function Piece({ text, marks }: { text: string; marks: ReadonlySet<AssistantMark> }) {
  // Only one tag can be used, so code wins over bold and bold over italic. Text that is bold and
  // italic is a strong element made italic by its class.
  const Tag = marks.has('code') ? 'code' : marks.has('bold') ? 'strong' : marks.has('italic') ? 'em' : 'span';
  return (
    <Tag
      className={cn(
        marks.has('code') && 'rounded-sm bg-surface-press px-1 font-mono text-code',
        marks.has('bold') ? 'font-semibold' : 'font-normal',
        marks.has('italic') ? 'italic' : 'not-italic',
      )}
    >
      {text}
    </Tag>
  );
}
