import { createStore, type StoreApi } from 'zustand/vanilla';

/** Whether a move from the page on screen to the address `to` takes its forms off the screen. */
export type MoveRule = (page: string, to: string) => boolean;

export interface FormsUnsaved {
  store: StoreApi<{ hasUnsaved: boolean }>;
  /** Hands over the page now on screen, before its own forms report. */
  show(page: string): void;
  /** Every form's dirty-change callback; two forms on one screen tell themselves apart by `form`. */
  reportUnsaved(unsaved: boolean, form?: string): void;
  /** Whether a move to `to` loses unsaved work. */
  losesWork(to: string): boolean;
  /** True at once when nothing would be lost, else the answer to `ask`; one question at a time. */
  askBeforeMove(to: string, ask: (to: string) => Promise<boolean>): true | Promise<boolean>;
}

/** Holds which forms of a screen have unsaved changes, and decides which moves need asking. */
export function createFormsUnsaved(page: string, movesLoseWork: MoveRule): FormsUnsaved {
  const store = createStore(() => ({ hasUnsaved: false }));
  const unsavedForms = new Set<string>();
  let asked: { to: string; answer: Promise<boolean> } | undefined;

  const tell = () => store.setState({ hasUnsaved: unsavedForms.size > 0 });

  function losesWork(to: string): boolean {
    return unsavedForms.size > 0 && movesLoseWork(page, to);
  }

  return {
    store,
    losesWork,
    show(next) {
      // The forms of the old page went with it and can no longer report.
      if (losesWork(next)) {
        unsavedForms.clear();
        tell();
      }
      page = next;
    },
    reportUnsaved(unsaved, form = '') {
      if (unsaved) unsavedForms.add(form);
      else unsavedForms.delete(form);
      tell();
    },
    askBeforeMove(to, ask) {
      if (!losesWork(to)) return true;
      if (asked?.to === to) return asked.answer;
      const question = { to, answer: ask(to).finally(() => asked === question && (asked = undefined)) };
      asked = question;
      return question.answer;
    },
  };
}
