import { holdsSameData } from '../value/holds-same-data';
import { createListeners } from '../async/listeners';
import type { AskToConfirm } from '../platform/platform-interfaces';
import { systemTimers, type Timers } from '../time/timers';

/** How the person leaves: to another address of the program, by signing out, or by closing the window. */
export type Leave = Move | 'sign-out' | 'close';

export interface Move {
  to: string;
  /**
   * True if the program opens the address by itself, such as after a save, and the person has not followed a link.
   * While a dialog is open, only the dialog itself does this, after it has sent its text. So nothing in it would be
   * lost.
   */
  byScreen?: boolean;
}

/** Something that was typed or changed, and that the site may not have yet. */
export interface UnsavedWork {
  /** The question to ask before the person leaves. Null if nothing would be lost. Called at that moment. */
  questionBefore(leave: Leave): string | null;
  /** Saves what can be saved without asking the person. Called each time before they leave. */
  store?(leave: Leave): unknown;
  /**
   * Called after the sign-in has ended. Nothing may be sent after this, because it would be saved under the name of the
   * next person.
   */
  forget?(): void;
}

export const SIGN_OUT_WITH_UNSENT_EDITS = '有些修改還沒存起來，登出之後就會消失。仍要登出嗎？';

/**
 * For edits that are still being sent after their screen was closed, so that they are only lost by signing out or
 * closing the window.
 */
export const unsentEdits = (
  isUnsent: (leave: 'sign-out' | 'close') => boolean,
  forget = () => {},
): UnsavedWork => ({
  questionBefore: (leave) =>
    typeof leave === 'string' && isUnsent(leave) ? SIGN_OUT_WITH_UNSENT_EDITS : null,
  forget,
});

/** All unsaved work of the page. Every way of leaving a screen must check this list. */
export interface UnsavedWorkList {
  /** Adds work to the list. Returns the function that removes it. */
  hold(work: UnsavedWork): () => void;
  /** Keeps a request in the list until it has ended. Use it if the screen may be closed before that. */
  untilSaved<Answer>(save: Promise<Answer>): Promise<Answer>;
  isLostBy(leave: Leave): boolean;
  /**
   * Asks the person if necessary. Returns true immediately if nothing would be lost, so that the screen changes without
   * a delay.
   */
  mayLeave(leave: Leave, askToConfirm: AskToConfirm): true | Promise<boolean>;
  /**
   * Call this when a form with unsaved text disappears. Unless the person has just agreed to lose the text, it is
   * offered for copying. For example, a colleague may have deleted the edited item. Returns whether it was offered.
   * `refusal` tells why the site did not accept the text, if that is the reason.
   */
  offerLostText(words: string, refusal?: string): boolean;
  /** Like `offerLostText`, for text that was typed after the last question, so that nobody has agreed to lose it. */
  offerTypedText(words: string, refusal?: string): void;
  onLostWords(listener: (words: string, refusal?: string) => void): () => void;
  /** Lets the window close without a question, for example after a sign-out. Returns the function that ends this. */
  allowClosing(): () => void;
  /** Calls `forget` for all work that has it, and removes that work from the list. */
  forgetUnsent(): void;
  /** Lets the browser ask before it closes a page with unsaved work. */
  guard(page: Pick<EventTarget, 'addEventListener'>): void;
}

/**
 * How long a sign-out or closing the window waits for running requests before their work counts as unsaved. A window that
 * does not close for longer seems to hang.
 */
const LAST_SAVES_MS = { 'sign-out': 5000, close: 1000 };

export function createUnsavedWork(
  timers: Pick<Timers, 'after'> = systemTimers,
  isOnline = () => true,
): UnsavedWorkList {
  const list = new Set<UnsavedWork>();
  /** True after the person has agreed to lose the work, until the next question or the next unsaved work. */
  let hasAgreed = false;
  let underWay: { leave: Leave; answer: Promise<boolean> } | null = null;
  const lostWords = createListeners<[words: string, refusal?: string]>();
  const closingAllowances = new Set<symbol>();

  function store(leave: Leave): Promise<PromiseSettledResult<unknown>[]> {
    const stored: unknown[] = [];
    // This includes the saves that begin meanwhile, such as that of an open cell.
    for (const work of list) stored.push(work.store?.(leave));
    return Promise.allSettled(stored);
  }

  /** The question of the newest work that has one, because a dialog comes before the screen under it. */
  function questionBefore(leave: Leave): string | null {
    if (leave === 'close' && closingAllowances.size > 0) return null;
    for (const work of [...list].toReversed()) {
      const question = work.questionBefore(leave);
      if (question !== null) return question;
    }
    return null;
  }

  function isLostBy(leave: Leave): boolean {
    void store(leave);
    return questionBefore(leave) !== null;
  }

  function ask(leave: Leave, askToConfirm: AskToConfirm, isRefused = false): true | Promise<boolean> {
    const question = questionBefore(leave) ?? (isRefused ? SIGN_OUT_WITH_UNSENT_EDITS : null);
    if (question === null) return true;
    // If the person tries to leave in the same way again, the question is not repeated.
    if (underWay && holdsSameData(underWay.leave, leave)) return underWay.answer;
    const asked = { leave, answer: askToConfirm.ask(question).then((yes) => (hasAgreed = yes)) };
    underWay = asked;
    return asked.answer.finally(() => underWay === asked && (underWay = null));
  }

  function hold(work: UnsavedWork): () => void {
    list.add(work);
    hasAgreed = false;
    return () => void list.delete(work);
  }

  function offerTypedText(words: string, refusal?: string): void {
    if (words !== '' || refusal) lostWords.tell(words, refusal);
  }

  return {
    hold,
    untilSaved: (save) => save.finally(hold({ ...unsentEdits(() => true), store: () => save })),
    isLostBy,
    mayLeave(leave, askToConfirm) {
      const stored = store(leave);
      if (typeof leave !== 'string' || questionBefore(leave) === null) return ask(leave, askToConfirm);
      // Offline, only what is saved on the device can still succeed.
      const longestWait = LAST_SAVES_MS[isOnline() ? leave : 'close'];
      const late = new Promise<void>((resolve) => void timers.after(longestWait, resolve));
      // If a save was refused only now, its form does not count the text as unsaved yet.
      return Promise.race([stored, late]).then((saves) =>
        ask(
          leave,
          askToConfirm,
          saves?.some(({ status }) => status === 'rejected'),
        ),
      );
    },
    offerLostText(words, refusal) {
      if (!hasAgreed) offerTypedText(words, refusal);
      return !hasAgreed;
    },
    offerTypedText,
    onLostWords: lostWords.on,
    allowClosing() {
      const hold = Symbol('unload');
      closingAllowances.add(hold);
      return () => {
        closingAllowances.delete(hold);
        // The person agreed to lose their work, but the page stays open with it.
        hasAgreed = false;
      };
    },
    forgetUnsent() {
      const sending = [...list].filter(({ forget }) => forget);
      for (const work of sending) list.delete(work);
      for (const { forget } of sending) forget?.();
    },
    guard(page) {
      page.addEventListener('beforeunload', (event) => {
        if (isLostBy('close')) event.preventDefault();
      });
    },
  };
}
