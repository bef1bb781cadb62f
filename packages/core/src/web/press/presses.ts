import { lateResults } from './late-results';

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
   * Whether the person has waited since: they have clicked nothing else, typed nothing and not left the screen.
   * Clicking the same button again still counts as waiting.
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

export interface Presses {
  atPress: AtPress;
  /**
   * Call this if the person has continued with something else by a click that causes no event on the page, such as on a
   * system menu or a notification.
   */
  recordOtherAction(): void;
  /** Whether the last thing that the person did was typing. A late error must then not scroll the page. */
  isTyping(): boolean;
}

/** Shows a toast for a result whose screen no longer exists, so that nobody can be waiting for it. */
export function offerLateResult(act: () => unknown, { title, label = '開啟', to }: LateResultOffer): void {
  const run = to === undefined ? () => void act() : () => void lateResults.handler?.openAddress(to);
  lateResults.handler?.showToast({ title, action: { label, run } });
}

const CONTROL = 'button, a, [role]';
const LONE_KEYS = new Set(['Shift', 'Control', 'Alt', 'Meta', 'CapsLock']);

/**
 * Counts the actions of the person on a page. Without a page, as in a test of a store, the person always counts as
 * waiting.
 */
export function createPresses(page?: Window): Presses {
  let acts = 0;
  let lastPressed: Element | null = null;
  let isTyping = false;

  function recordOtherAction(): void {
    acts += 1;
    lastPressed = null;
  }
  function pressed({ target }: Event): void {
    isTyping = false;
    const control = target instanceof Element ? target.closest(CONTROL) : null;
    if (control && control === lastPressed) return;
    recordOtherAction();
    lastPressed = control;
  }

  // Handled in the capture phase, so that an action is already counted when its own handler runs.
  const listen = <Name extends keyof WindowEventMap>(
    name: Name,
    heard: (event: WindowEventMap[Name]) => void,
  ) => page?.addEventListener(name, heard, { capture: true, passive: true });
  let undoLastPress = () => {};
  listen('pointerdown', (event) => {
    const [actsBefore, pressedBefore] = [acts, lastPressed];
    undoLastPress = () => {
      acts = actsBefore;
      lastPressed = pressedBefore;
    };
    pressed(event);
  });
  // The second click of a double click does not count, even if the first one has closed the menu or dialog under the
  // pointer.
  listen('mousedown', ({ detail }) => {
    if (detail > 1) undoLastPress();
  });
  listen('keydown', (event) => {
    // A key that is held down is still the same press, even if its button has been disabled and has lost the focus.
    if (event.repeat) return;
    if (event.key === 'Enter' || event.key === ' ') pressed(event);
    else if (!LONE_KEYS.has(event.key)) recordOtherAction();
  });
  // A check box fires a plain `Event` after the handler of its click, which must not count again.
  listen('input', (event) => {
    if (!(event instanceof InputEvent)) return;
    recordOtherAction();
    isTyping = true;
  });
  listen('drop', recordOtherAction);
  listen('popstate', recordOtherAction);

  return {
    recordOtherAction,
    isTyping: () => isTyping,
    atPress() {
      const before = acts;
      const isStillWaiting = () => acts === before;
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
