import { systemTimers } from '../../time/timers';
import { drawTipBox, openAndCloseMs, type TipBox } from './tip-box';

type Side = 'top' | 'right' | 'bottom' | 'left';

/** The tooltip that is passed to `onShow`. */
export interface ShownTip {
  readonly reference: Element;
  setContent(words: string): void;
}

export interface TipSettings {
  /** A string is shown as text, not as HTML. */
  content?: string | Element;
  placement?: Side | `${Side}-start` | `${Side}-end`;
  /** The default is "mouseenter focus". Either can be used alone. */
  trigger?: string;
  /** The delay in milliseconds, or separate ones for opening and closing. */
  delay?: number | [number, number];
  /** The duration of the fade in milliseconds, or separate ones for fading in and out. */
  duration?: number | [number, number];
  /** `fixed` positions the tooltip relative to the window, so that it cannot make the page scrollable. */
  strategy?: 'fixed' | 'absolute';
  /** Called each time before the tooltip opens. Returning `false` prevents that. */
  onShow?: (tip: ShownTip) => false | void;
}

export interface FloatingTip {
  set(settings: TipSettings): void;
  destroy(): void;
}

const DEFAULT_TRIGGER = 'mouseenter focus';

/** A tooltip on one element. */
export function createFloatingTip(element: Element, settings: TipSettings): FloatingTip {
  let latest = settings;
  const tip = createTip(element, () => latest);
  const listening = new AbortController();
  const listen = (type: string, trigger: string, react: () => void) =>
    element.addEventListener(type, () => isTriggeredBy(latest, trigger) && react(), {
      signal: listening.signal,
    });

  listen('mouseenter', 'mouseenter', tip.open);
  listen('mouseleave', 'mouseenter', tip.close);
  listen('focus', 'focus', () => isPressed(element) || tip.open());
  // If the tooltip belongs to an element around a control, only the control inside can get the focus.
  listen('focusin', 'focus', () => element.querySelector(':focus-visible') && tip.open());
  listen('focusout', 'focus', tip.close);

  return {
    set(next) {
      latest = next;
      tip.redraw();
    },
    destroy() {
      listening.abort();
      tip.destroy();
    },
  };
}

/**
 * One tooltip for all elements within `box` that match `target`. It is shown at the nearest one around the pointer or
 * the focus. Nothing is stored for the other elements, so a table can add and remove rows freely.
 */
export function createDelegatedTip(box: Element, target: string, settings: TipSettings): { destroy(): void } {
  let current: { element: Element; tip: Tip } | undefined;
  const listening = new AbortController();
  const listen = (type: string, trigger: string, react: (event: Event) => void) => {
    if (isTriggeredBy(settings, trigger)) box.addEventListener(type, react, { signal: listening.signal });
  };

  function moveTo(event: Event): void {
    const element = event.target instanceof Element ? event.target.closest(target) : null;
    if (element && element === current?.element) {
      if (event.type === 'focusin' && !element.matches(':hover')) current.tip.open();
      return;
    }
    leave();
    if (!element || !box.contains(element)) return;
    current = { element, tip: createTip(element, () => settings) };
    current.tip.open();
  }

  function leave(): void {
    current?.tip.close();
    current = undefined;
  }

  const staysInside = (event: Event) => {
    const next = (event as MouseEvent | FocusEvent).relatedTarget;
    return next instanceof Node && current?.element.contains(next);
  };

  listen('mouseover', 'mouseenter', moveTo);
  listen('mouseout', 'mouseenter', (event) => staysInside(event) || leave());
  listen('focusin', 'focus', moveTo);
  listen('focusout', 'focus', (event) => staysInside(event) || current?.element.matches(':hover') || leave());

  return {
    destroy() {
      listening.abort();
      current?.tip.destroy();
    },
  };
}

const isTriggeredBy = ({ trigger = DEFAULT_TRIGGER }: TipSettings, name: string) => trigger.includes(name);

/** A click closes the tooltip. The focus that it causes must not open it again. */
const isPressed = (element: Element) => element.matches(':hover:active');

interface Tip {
  /**
   * `open` and `close` only take effect after the delay from the settings. Calling one of them cancels the other if
   * that is still waiting.
   */
  open(): void;
  close(): void;
  redraw(): void;
  destroy(): void;
}

/** A click, the start of a drag or Escape closes the tooltip. */
const CLOSING_EVENTS = ['mousedown', 'dragstart', 'keydown'];

/** Opens and closes the tooltip of one element. While it is open, a click, a drag or Escape anywhere on the page closes it. */
function createTip(element: Element, settingsOf: () => TipSettings): Tip {
  const page = element.ownerDocument;
  let box: TipBox | undefined;
  let fading: TipBox | undefined;
  let stopWaiting = () => {};

  function after(ms: number, work: () => void): void {
    stopWaiting();
    if (ms === 0) work();
    else stopWaiting = systemTimers.after(ms, work);
  }

  function show(): void {
    if (box) return;
    const settings = { ...settingsOf() };
    const shown: ShownTip = { reference: element, setContent: (words) => void (settings.content = words) };
    if (!element.isConnected || element.hasAttribute('disabled') || settings.onShow?.(shown) === false)
      return hide();
    fading?.remove();
    box = drawTipBox(element, settings, hide);
  }

  function hide(): void {
    stopWaiting();
    for (const type of CLOSING_EVENTS) page.removeEventListener(type, hideOn, true);
    box?.fadeOut();
    fading = box ?? fading;
    box = undefined;
  }

  function hideOn(event: Event): void {
    if (!(event instanceof KeyboardEvent) || event.key === 'Escape') hide();
  }

  const delays = () => openAndCloseMs(settingsOf().delay ?? 0);
  return {
    open() {
      for (const type of CLOSING_EVENTS) page.addEventListener(type, hideOn, true);
      after(delays()[0], show);
    },
    close: () => after(box ? delays()[1] : 0, hide),
    redraw: () => box?.set(settingsOf()),
    destroy() {
      hide();
      fading?.remove();
    },
  };
}
