import { lateOffers } from './late-offers';

/** What a toast offers in place of an answer that came too late. */
export interface LateOffer {
  /** Says what is there now. */
  title: string;
  /** The label of the toast's button, else 「開啟」. */
  label?: string;
  /** Where the button goes. Without it, the button does what the answer would have done. */
  to?: string;
}

/** One press of the person, whose answer may come much later. */
export interface Press {
  /**
   * Whether the person has waited since: they pressed nothing else, typed nothing, and went nowhere. An impatient second
   * press on the same button is a wait too.
   */
  isStill(): boolean;
  /**
   * Whatever moves the window, opens a dialog or fills a form after a wait is done through this. If the person has gone
   * on, nothing is taken from them: a toast offers the way, or without an `offer` nothing happens. Returns what `act`
   * returned, if it was called at once.
   */
  follow<Result>(act: () => Result, offer?: LateOffer): Result | undefined;
}

/** Call it in the event handler, before anything is awaited. After a question, its answer is the press. */
export type AtPress = () => Press;

export interface Presses {
  atPress: AtPress;
  /** The person has gone on. The page hears that by itself; a test without a page says it. */
  wentOn(): void;
}

/** For an answer whose screen has gone, so that nobody can have waited for it. */
export function offerLate(act: () => unknown, { title, label = '開啟', to }: LateOffer): void {
  const run = to === undefined ? () => void act() : () => void lateOffers.through?.move(to);
  lateOffers.through?.show({ title, action: { label, run } });
}

const CONTROL = 'button, a, [role]';
const LONE_KEYS = new Set(['Shift', 'Control', 'Alt', 'Meta', 'CapsLock']);

/** Counts what the person does on a page. Without a page, as in a test of a store, they always wait. */
export function createPresses(page?: Window): Presses {
  let acts = 0;
  let lastPressed: Element | null = null;

  function wentOn(): void {
    acts += 1;
    lastPressed = null;
  }
  function pressed({ target }: Event): void {
    const control = target instanceof Element ? target.closest(CONTROL) : null;
    if (control && control === lastPressed) return;
    wentOn();
    lastPressed = control;
  }

  // Heard before any handler, so that the press which a handler is about counts as done.
  const hear = <Name extends keyof WindowEventMap>(
    name: Name,
    heard: (event: WindowEventMap[Name]) => void,
  ) => page?.addEventListener(name, heard, { capture: true, passive: true });
  let takeBack = () => {};
  hear('pointerdown', (event) => {
    const [actsBefore, pressedBefore] = [acts, lastPressed];
    takeBack = () => {
      acts = actsBefore;
      lastPressed = pressedBefore;
    };
    pressed(event);
  });
  // The second half of a double click is a wait too, also where the first one closed the menu or dialog under the pointer.
  hear('mousedown', ({ detail }) => {
    if (detail > 1) takeBack();
  });
  hear('keydown', (event) => {
    if (event.key === 'Enter' || event.key === ' ') pressed(event);
    else if (!LONE_KEYS.has(event.key)) wentOn();
  });
  // A tick fires a plain event, after the handler of its press.
  hear('input', (event) => event instanceof InputEvent && wentOn());
  hear('drop', wentOn);
  hear('popstate', wentOn);

  return {
    wentOn,
    atPress() {
      const now = () => acts + lateOffers.movesFromOutside;
      const before = now();
      const isStill = () => now() === before;
      return {
        isStill,
        follow(act, offer) {
          if (isStill()) return act();
          if (offer) offerLate(act, offer);
          return undefined;
        },
      };
    },
  };
}
