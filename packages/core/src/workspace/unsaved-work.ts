import { holdsSameData } from '../value/holds-same-data';
import { createListeners } from '../async/listeners';
import type { AskToConfirm } from '../platform/platform-interfaces';
import { systemTimers, type Timers } from '../time/timers';

/** How the person goes: to another address of the program, by signing out, or by closing the window. */
export type Leave = Move | 'sign-out' | 'close';

export interface Move {
  to: string;
  /**
   * The screen moves by itself. While a dialog is open, nothing else on the screen can be pressed, so such a move comes
   * from that dialog, which has already sent its words.
   */
  byScreen?: boolean;
}

/** Something that was typed or changed here, and that the site may not have yet. */
export interface UnsavedWork {
  /** The question to ask before the leave, or null if the leave loses nothing. Read at the moment of the leave. */
  questionBefore(leave: Leave): string | null;
  /** Begins to store whatever needs no word of the person. Runs before each leave. */
  store?(leave: Leave): unknown;
  /** The sign-in has ended. Nothing may be sent any more: it would go out under the next person's name. */
  forget?(): void;
}

export const SIGN_OUT_WITH_UNSENT_EDITS = '有些修改還沒存起來，登出之後就會消失。仍要登出嗎？';

/** For edits that are sent on after their screen has closed, so that no move loses them. */
export const unsentEdits = (
  isUnsent: (leave: 'sign-out' | 'close') => boolean,
  forget = () => {},
): UnsavedWork => ({
  questionBefore: (leave) =>
    typeof leave === 'string' && isUnsent(leave) ? SIGN_OUT_WITH_UNSENT_EDITS : null,
  forget,
});

/** All unsaved work of a page. Every way out of a screen asks here, so no way out has rules of its own. */
export interface UnsavedWorkList {
  /** Returns the function that takes the work off the list again. */
  hold(work: UnsavedWork): () => void;
  /** Holds a save for as long as it is out, one that has no screen of its own left to hold it. */
  untilSaved<Answer>(save: Promise<Answer>): Promise<Answer>;
  isLostBy(leave: Leave): boolean;
  /** Asks the person if need be. Returns true at once if nothing is lost, so that a move happens within its press. */
  mayLeave(leave: Leave, askToConfirm: AskToConfirm): true | Promise<boolean>;
  /**
   * For a form that goes with unsaved words in it. Unless the person has just agreed to that, something else took the form
   * away, such as a colleague who deleted the thing, and the words are offered for copying.
   */
  formGone(words: string): void;
  onLostWords(listener: (words: string) => void): () => void;
  /** Lets the page close without a question until the returned function is called, as after a sign-out. */
  letGo(): () => void;
  /** Has everything that still tries to send give up, and asks about it no longer. */
  forgetUnsent(): void;
  /** Holds back the unload of the page that would lose something. */
  guard(page: Pick<EventTarget, 'addEventListener'>): void;
}

/** How long a sign-out or a close waits for the last saves before it calls them unsaved. */
const LAST_SAVES_MS = 5000;

export function createUnsavedWork(timers: Pick<Timers, 'after'> = systemTimers): UnsavedWorkList {
  let list: UnsavedWork[] = [];
  /** From a yes to the next question, or to the next thing that is unsaved. */
  let hasAgreed = false;
  let underWay: { leave: Leave; answer: Promise<boolean> } | null = null;
  const lostWords = createListeners<[words: string]>();
  const letGo = new Set<symbol>();

  const store = (leave: Leave) => Promise.allSettled(list.map((work) => work.store?.(leave)));

  /** Of the newest work that has one: a dialog's goes before that of the screen under it. */
  function questionBefore(leave: Leave): string | null {
    if (leave === 'close' && letGo.size > 0) return null;
    for (const work of list.toReversed()) {
      const question = work.questionBefore(leave);
      if (question !== null) return question;
    }
    return null;
  }

  function isLostBy(leave: Leave): boolean {
    void store(leave);
    return questionBefore(leave) !== null;
  }

  function ask(leave: Leave, askToConfirm: AskToConfirm): true | Promise<boolean> {
    const question = questionBefore(leave);
    if (question === null) return true;
    // A second press on the same way out gets the same answer.
    if (underWay && holdsSameData(underWay.leave, leave)) return underWay.answer;
    const asked = { leave, answer: askToConfirm.ask(question).then((yes) => (hasAgreed = yes)) };
    underWay = asked;
    return asked.answer.finally(() => underWay === asked && (underWay = null));
  }

  function hold(work: UnsavedWork): () => void {
    list = [...list, work];
    hasAgreed = false;
    return () => {
      list = list.filter((each) => each !== work);
    };
  }

  return {
    hold,
    untilSaved: (save) => save.finally(hold({ ...unsentEdits(() => true), store: () => save })),
    isLostBy,
    mayLeave(leave, askToConfirm) {
      const stored = store(leave);
      if (typeof leave !== 'string' || questionBefore(leave) === null) return ask(leave, askToConfirm);
      const late = new Promise<void>((resolve) => void timers.after(LAST_SAVES_MS, resolve));
      return Promise.race([stored, late]).then(() => ask(leave, askToConfirm));
    },
    formGone(words) {
      if (!hasAgreed && words !== '') lostWords.tell(words);
    },
    onLostWords: lostWords.on,
    letGo() {
      const hold = Symbol('unload');
      letGo.add(hold);
      return () => void letGo.delete(hold);
    },
    forgetUnsent() {
      const sending = list.filter(({ forget }) => forget);
      list = list.filter((work) => !sending.includes(work));
      for (const { forget } of sending) forget?.();
    },
    guard(page) {
      page.addEventListener('beforeunload', (event) => {
        if (isLostBy('close')) event.preventDefault();
      });
    },
  };
}
