import { TextQuestionDialog } from '@velmora/ui/modal/text-question-dialog';
import { useState, type ReactNode } from 'react';

export interface TextQuestion {
  title: string;
  /** Stands in the field at the start. */
  value?: string;
  placeholder?: string;
  /** The stem of the `data-test` of the question's parts. */
  testId?: string;
}

interface OpenQuestion {
  id: number;
  question: TextQuestion;
  answer(text: string | null): void;
}

/**
 * Asks for one line of text where a page would open the browser's own box. `ask` answers null when the person
 * cancelled or typed nothing, or when a newer question took its place; `box` is to be drawn by the caller.
 */
export function useTextQuestion(): {
  ask: (question: TextQuestion) => Promise<string | null>;
  box: ReactNode;
} {
  const [open, setOpen] = useState<OpenQuestion | null>(null);
  const [ask] = useState(() => createAsker(setOpen));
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
  return { ask, box };
}

function createAsker(show: (open: OpenQuestion | null) => void) {
  let open: OpenQuestion | null = null;
  let lastId = 0;

  const put = (next: OpenQuestion | null) => {
    open = next;
    show(next);
  };

  return (question: TextQuestion) =>
    new Promise<string | null>((resolve) => {
      const before = open;
      const asked: OpenQuestion = {
        id: (lastId += 1),
        question,
        answer(text) {
          if (open === asked) put(null);
          resolve(text);
        },
      };
      put(asked);
      before?.answer(null);
    });
}
