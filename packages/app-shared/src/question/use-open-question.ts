import { useState } from 'react';

export interface OpenQuestion<Question, Answer> {
  /** The key for the dialog, so that each question gets a new one. */
  id: number;
  question: Question;
  answer: (answer: Answer | null) => void;
}

export interface Asker<Question, Answer> {
  /** Resolves to null when the question is closed or replaced by a newer one. */
  ask: (question: Question) => Promise<Answer | null>;
  /** True as soon as `ask` is called, even before the next render. */
  isOpen: () => boolean;
  close: () => void;
}

/** Manages the one question that a screen can have open. The functions never change. */
export function useOpenQuestion<Question, Answer>(): Asker<Question, Answer> & {
  open: OpenQuestion<Question, Answer> | null;
} {
  const [open, setOpen] = useState<OpenQuestion<Question, Answer> | null>(null);
  const [asker] = useState(() => createAsker(setOpen));
  return { ...asker, open };
}

function createAsker<Question, Answer>(
  show: (open: OpenQuestion<Question, Answer> | null) => void,
): Asker<Question, Answer> {
  let open: OpenQuestion<Question, Answer> | null = null;
  let lastId = 0;

  const put = (next: typeof open) => {
    open = next;
    show(next);
  };

  return {
    ask: (question) =>
      new Promise((resolve) => {
        const before = open;
        const asked: OpenQuestion<Question, Answer> = {
          id: (lastId += 1),
          question,
          answer(answer) {
            if (open === asked) put(null);
            resolve(answer);
          },
        };
        put(asked);
        before?.answer(null);
      }),
    isOpen: () => open !== null,
    close: () => open?.answer(null),
  };
}
