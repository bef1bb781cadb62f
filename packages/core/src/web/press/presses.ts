import type { Toast } from '../../workspace/toast';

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
   * Whether the person has waited since: they pressed nothing else, typed nothing, and went neither back nor forward. An
   * impatient second press on the same button is a wait too.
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

export interface LateOffers {
  show(toast: Toast): unknown;
  /** Goes to an address of the program, after the Leave Question of what is on screen. */
  move(to: string): unknown;
}

export interface Presses {
  atPress: AtPress;
  /** The page does not hear a press in a menu or an alert of the system. */
  pressedOutside(): void;
  /** Tells where late answers are offered. Until then, nobody is told of them. */
  offerThrough(offers: LateOffers): void;
}

const CONTROL = 'button, a, [role]';
const LONE_KEYS = new Set(['Shift', 'Control', 'Alt', 'Meta', 'CapsLock']);

/** Counts what the person does on a page. Without a page, as in a test of a store, they always wait. */
export function createPresses(page?: Window): Presses {
  let acts = 0;
  let lastPressed: Element | null = null;
  let offers: LateOffers | null = null;

  function acted(): void {
    acts += 1;
    lastPressed = null;
  }
  function pressed({ target }: Event): void {
    const control = target instanceof Element ? target.closest(CONTROL) : null;
    if (control && control === lastPressed) return;
    acted();
    lastPressed = control;
  }

  // Heard before any handler, so that the press which a handler is about counts as done.
  const hear = <Name extends keyof WindowEventMap>(
    name: Name,
    heard: (event: WindowEventMap[Name]) => void,
  ) => page?.addEventListener(name, heard, { capture: true, passive: true });
  hear('pointerdown', pressed);
  hear('keydown', (event) => {
    if (event.key === 'Enter' || event.key === ' ') pressed(event);
    else if (!LONE_KEYS.has(event.key)) acted();
  });
  // A tick fires a plain event, after the handler of its press.
  hear('input', (event) => event instanceof InputEvent && acted());
  hear('drop', acted);
  hear('popstate', acted);

  return {
    pressedOutside: acted,
    offerThrough: (next) => void (offers = next),
    atPress() {
      const before = acts;
      const isStill = () => acts === before;
      return {
        isStill,
        follow(act, offer) {
          if (isStill()) return act();
          if (offer) {
            const { title, label = '開啟', to } = offer;
            const run = to === undefined ? () => void act() : () => void offers?.move(to);
            offers?.show({ title, action: { label, run } });
          }
          return undefined;
        },
      };
    },
  };
}
