import { offerLateResult, type LateResultOffer } from '../../workspace/late-result';

/** What follows a press within this time belongs to it, such as the second click of a double click. */
export const SAME_ACT_MS = 500;

/**
 * Everything that can be pressed. A card that can be pressed anywhere may have no role, but it has the class. Left out
 * are elements that are only focused so that the next Tab starts there, and the box of `writeAhead`, which belongs to an
 * earlier press.
 */
const CONTROL =
  'a, button, input, select, textarea:not([data-written-ahead]), summary, label, canvas, .cursor-pointer, [role=application], [tabindex]:not([role$=dialog], [role=menu], [data-kept-focus]), [role=option], [role^=menuitem], [contenteditable=true]';
/** The control or card for which a press is meant. */
export const pressedSubject = (target: Element) => target.closest(CONTROL);

/** The control that was pressed last, and the time of the last press, key or turn of the wheel. */
let last = { subject: null as Element | null, at: -Infinity, isKey: false };
export const lastAct = () => last;

/** Counts how often the person has turned to something other than what they pressed last. */
let turns = 0;
/** Call this if the person goes on in a way that the page does not see, such as with a menu of the system. */
export const recordOtherAction = (): void => void (turns += 1);

export type Press = ReturnType<typeof atPress>;

/**
 * A click or a key press of the person, whose result may arrive much later. Call this in the event handler before the
 * first `await`. After a question, call it again for the answer. In a test without a page, the person always waits.
 */
export function atPress() {
  const before = turns;
  return {
    /**
     * Whether the person has waited since: they have pressed nothing else, typed nothing and not left the screen.
     * Pressing the same button again, or nothing at all, still counts as waiting, and so do Tab and scrolling.
     */
    isStillWaiting: () => turns === before,
    /**
     * Use this for everything that opens a screen or a dialog, or fills a form, after an `await`. Runs `act` if the
     * person has waited, and returns its result. Otherwise it shows a toast for the `offer`, if there is one.
     */
    ifStillWaiting<Result>(act: () => Result, offer?: LateResultOffer): Result | undefined {
      if (turns === before) return act();
      if (offer) offerLateResult(act, offer);
      return undefined;
    },
  };
}

function press({ target, timeStamp: at }: Event, isKey: boolean): void {
  const subject = pressedSubject(target as Element) ?? last.subject;
  if (subject !== last.subject) recordOtherAction();
  last = { subject, at, isKey };
}

function handleKey(event: KeyboardEvent): void {
  // A key that is held down is still the same press, even if its button has been disabled and has lost the focus.
  if (event.repeat) return;
  if (event.key === 'Enter' || event.key === ' ') return press(event, true);
  last = { ...last, at: event.timeStamp, isKey: true };
  if (event.key === 'Escape') recordOtherAction();
}

function handleInput(event: Event): void {
  // A check box also fires this event. Text in the box of `writeAhead` still belongs to the press before it.
  const isTyped = event instanceof InputEvent && !(event.target as Element).matches('[data-written-ahead]');
  if (isTyped) recordOtherAction();
}

const page = globalThis.window as Window | undefined;
// Handled in the capture phase, so that an act is already counted when its own handler runs.
const options = { capture: true, passive: true };
// The document gets the event after the window, where `ignoreMisaimedPresses` may hold it back.
page?.document.addEventListener('pointerdown', (event) => press(event, false), options);
// oxlint-disable-next-line velmora/page-keys -- A record of all keys, which does nothing else with them.
page?.addEventListener('keydown', handleKey, options);
page?.addEventListener('input', handleInput, options);
// What the person has scrolled under the pointer can be pressed at once.
page?.addEventListener('wheel', ({ timeStamp: at }) => (last = { ...last, at }), options);
for (const type of ['drop', 'popstate']) page?.addEventListener(type, recordOtherAction, options);
