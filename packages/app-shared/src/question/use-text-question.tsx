import { TextQuestionDialog } from '@velmora/ui/modal/text-question-dialog';
import type { ReactNode } from 'react';
import { useOpenQuestion } from './use-open-question';

export interface TextQuestion {
  title: string;
  /** The initial text. */
  value?: string;
  placeholder?: string;
  /** The prefix of the `data-test` values. */
  testId?: string;
}

/**
 * Asks for one line of text, in place of the browser's `prompt`. `ask` resolves to null if the person cancels or types
 * nothing, or when a newer question replaces it. The caller must render `box`.
 */
export function useTextQuestion(): {
  ask: (question: TextQuestion) => Promise<string | null>;
  /** Must be called if the subject of the question no longer exists. */
  close: () => void;
  box: ReactNode;
} {
  const { open, ask, close } = useOpenQuestion<TextQuestion, string>();
  const box = open && (
    <TextQuestionDialog
      key={open.id}
      title={open.question.title}
      initialValue={open.question.value}
      placeholder={open.question.placeholder}
      testId={open.question.testId ?? 'text'}
      onAnswer={open.answer}
    />
  );
  return { ask, close, box };
}
