import { lateResults } from './late-results';
import { controlAt, isSameSubject, pressedSubject } from './pressed-subject';

/** A toast that is shown instead of acting at once, if the person has continued with something else. */
export interface LateResultOffer {
  /** The text of the toast, which says what is ready. */
  title: string;
  /** The label of the button. The default is 「開啟」. */
  label?: string;
  /** The address that the button opens. Without it, the button runs `act`. */
  to?: string;
}

/** A click or a key press of the person. Its result may arrive much later. */
export interface Press {
  /**
   * Whether the person has waited since: they have pressed nothing else, typed nothing and not left the screen.
   * Pressing the same button again, or nothing at all, still counts as waiting, and so do Tab and scrolling.
   */
  isStillWaiting(): boolean;
  /**
   * Use this for everything that opens a screen or a dialog, or fills a form, after an `await`. Runs `act` if the
   * person has waited. Otherwise it shows a toast that offers it, or does nothing without an `offer`. Returns the
   * result of `act` if it was run at once.
   */
  ifStillWaiting<Result>(act: () => Result, offer?: LateResultOffer): Result | undefined;
}

/** Call this in the event handler before the first `await`. After a question, call it again for the answer. */
export type AtPress = () => Press;

/** The last press of the pointer or of a key, or a turn of the wheel. */
export interface Act {
  /** The control that was pressed, or in which the key was pressed. */
  subject: Element | null;
  at: number;
  isKey: boolean;
}

export interface Presses {
  atPress: AtPress;
  /** Call this if the person goes on in a way that the page does not see, such as with a menu of the system. */
  recordOtherAction(): void;
  /** Whether the last thing that the person did was typing. A late error must then not scroll the page. */
  isTyping(): boolean;
  lastAct(): Act;
}

/** Shows a toast for a result whose screen no longer exists, so that nobody can be waiting for it. */
export function offerLateResult(act: () => unknown, { title, label = '開啟', to }: LateResultOffer): void {
  const run = to === undefined ? () => void act() : () => void lateResults.handler?.openAddress(to);
  lateResults.handler?.showToast({ title, action: { label, run } });
}

/** Keys that do more than to move, to scroll or to read. With Ctrl, that is any letter but copy, select all and find. */
const isCommand = ({ key, ctrlKey, metaKey }: KeyboardEvent) =>
  ctrlKey || metaKey ? /^[^acf\d+=-]$/i.test(key) : ['Escape', 'Delete', 'Backspace'].includes(key);

/** Whether the person writes in what their press opens, while that is still loading (`writeAhead`). */
const isWrittenAhead = ({ target }: Event) =>
  target instanceof HTMLElement && target.dataset.writtenAhead !== undefined;

/**
 * The record of what the person did last on a page. Whatever must know that asks this record. A press that `keepAim`
 * holds back does not count. Without a page, as in a test of a store, the person always counts as waiting.
 */
export function createPresses(page?: Window): Presses {
  let last: Act = { subject: null, at: -Infinity, isKey: false };
  /** How often the person has gone on with something else, and what they pressed then. */
  let turns = 0;
  let pressed: Element | null = null;
  let isTyping = false;

  function goOn(next: Element | null = null): void {
    turns += 1;
    pressed = next;
  }
  function press(subject: Element | null): void {
    isTyping = false;
    if (subject && !isSameSubject(pressed, subject)) goOn(subject);
  }

  // Handled in the capture phase, so that an act is already counted when its own handler runs.
  const options = { capture: true, passive: true };
  const note = ({ target, timeStamp: at }: Event, subjectOf: typeof pressedSubject) => {
    const subject = target instanceof Element ? subjectOf(target) : null;
    last = { subject, at, isKey: subjectOf === controlAt };
  };
  const handlePress = (event: Event) => {
    note(event, pressedSubject);
    press(last.subject);
  };
  const handleKey = (event: KeyboardEvent) => {
    // A key that is held down is still the same press, even if its button has been disabled and has lost the focus.
    if (event.repeat || isWrittenAhead(event)) return;
    note(event, controlAt);
    if (event.key === 'Enter' || event.key === ' ') press(last.subject);
    else if (isCommand(event)) goOn();
  };
  const handleInput = (event: Event) => {
    if (isWrittenAhead(event)) return;
    isTyping = event instanceof InputEvent;
    if (isTyping) goOn();
    // A choice by an arrow key. A check box also fires this event, after the handler of its own press.
    else if (event.isTrusted) press(event.target as Element);
  };
  // The document gets the event after the window, where `keepAim` may hold it back.
  page?.document.addEventListener('pointerdown', handlePress, options);
  const listen = <Name extends keyof WindowEventMap>(
    name: Name,
    handle: (event: WindowEventMap[Name]) => void,
  ) => page?.addEventListener(name, handle, options);
  // What the person has scrolled under the pointer can be pressed at once.
  listen('wheel', ({ timeStamp: at }) => (last = { ...last, at }));
  listen('keydown', handleKey);
  listen('input', handleInput);
  listen('drop', () => goOn());
  listen('popstate', () => goOn());

  return {
    recordOtherAction: () => goOn(),
    isTyping: () => isTyping,
    lastAct: () => last,
    atPress() {
      const before = turns;
      const isStillWaiting = () => turns === before;
      return {
        isStillWaiting,
        ifStillWaiting(act, offer) {
          if (isStillWaiting()) return act();
          if (offer) offerLateResult(act, offer);
          return undefined;
        },
      };
    },
  };
}
