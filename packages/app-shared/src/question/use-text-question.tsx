import { TextQuestionDialog } from '@velmora/ui/modal/text-question-dialog';
import type { ReactNode } from 'react';
import { useOpenQuestion } from './use-open-question';

export interface TextQuestion {
  title: string;
  /** Stands in the field at the start. */
  value?: string;
  placeholder?: string;
  /** The stem of the `data-test` of the question's parts. */
  testId?: string;
}

/**
 * Asks for one line of text where a page would open the browser's own box. `ask` answers null when the person
 * cancelled or typed nothing, or when a newer question took its place; `box` is to be drawn by the caller.
 */
export function useTextQuestion(): {
  ask: (question: TextQuestion) => Promise<string | null>;
  /** For when what the question is about has gone. */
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
