import { lateResults } from './late-results';
import { pressedSubject } from './pressed-subject';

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

/** The last press of the pointer or of a key, or a turn of the wheel. */
interface Act {
  /** The control that was pressed last. */
  subject: Element | null;
  at: number;
  isKey: boolean;
}

export interface Presses {
  /** Call this in the event handler before the first `await`. After a question, call it again for the answer. */
  atPress(): Press;
  /** Call this if the person goes on in a way that the page does not see, such as with a menu of the system. */
  recordOtherAction(): void;
  lastAct(): Act;
}

/** Shows a toast for a result whose screen no longer exists, so that nobody can be waiting for it. */
export function offerLateResult(act: () => unknown, { title, label = '開啟', to }: LateResultOffer): void {
  const run = to === undefined ? () => void act() : () => void lateResults.handler?.openAddress(to);
  lateResults.handler?.showToast({ title, action: { label, run } });
}

/**
 * The record of what the person did last on a page. Whatever must know that asks this record. A press that `keepAim`
 * holds back does not count. Without a page, as in a test of a store, the person always counts as waiting.
 */
export function createPresses(page?: Window): Presses {
  let last: Act = { subject: null, at: -Infinity, isKey: false };
  /** How often the person has gone on with something else. */
  let turns = 0;
  const goOn = () => void (turns += 1);

  const press = ({ target, timeStamp: at }: Event, isKey: boolean) => {
    const subject = pressedSubject(target as Element) ?? last.subject;
    if (subject !== last.subject) goOn();
    last = { subject, at, isKey };
  };
  const handleKey = (event: KeyboardEvent) => {
    // A key that is held down is still the same press, even if its button has been disabled and has lost the focus.
    if (event.repeat) return;
    if (event.key === 'Enter' || event.key === ' ') return press(event, true);
    last = { ...last, at: event.timeStamp, isKey: true };
    if (event.key === 'Escape') goOn();
  };

  const handleInput = (event: Event) => {
    // What is written ahead belongs to the press whose place is still loading. A check box also fires this event.
    const isAhead = (event.target as HTMLElement).dataset.writtenAhead !== undefined;
    if (event instanceof InputEvent && !isAhead) goOn();
  };

  // Handled in the capture phase, so that an act is already counted when its own handler runs.
  const options = { capture: true, passive: true };
  // The document gets the event after the window, where `keepAim` may hold it back.
  page?.document.addEventListener('pointerdown', (event) => press(event, false), options);
  // oxlint-disable-next-line velmora/page-keys -- A record of all keys, which does nothing else with them.
  page?.addEventListener('keydown', handleKey, options);
  page?.addEventListener('input', handleInput, options);
  // What the person has scrolled under the pointer can be pressed at once.
  page?.addEventListener('wheel', ({ timeStamp: at }) => (last = { ...last, at }), options);
  for (const type of ['drop', 'popstate']) page?.addEventListener(type, goOn, options);

  return {
    recordOtherAction: goOn,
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
