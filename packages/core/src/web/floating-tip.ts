import tippy, { type Instance, type Props } from 'tippy.js';

type Side = 'top' | 'right' | 'bottom' | 'left';

/** A tooltip as its `onShow` sees it. */
export interface ShownTip {
  readonly reference: Element;
  setContent(words: string): void;
}

export interface TipSettings {
  /** A text is shown as text, never read as markup. */
  content?: string | Element;
  placement?: Side | `${Side}-start` | `${Side}-end`;
  /** "mouseenter focus" unless told otherwise; either may stand alone. */
  trigger?: string;
  /** Milliseconds before it opens, or before it opens and before it closes. */
  delay?: number | [number, number];
  /** Milliseconds of its fade, in or in and out. */
  duration?: number | [number, number];
  /** `fixed` places the box against the window: one that scrolled out of view makes no page taller. */
  strategy?: 'fixed' | 'absolute';
  /** Asked each time before it shows; `false` refuses. */
  onShow?: (tip: ShownTip) => false | void;
}

export interface FloatingTip {
  set(settings: TipSettings): void;
  destroy(): void;
}

const DEFAULT_TRIGGER = 'mouseenter focus';
const FADE_IN_MS = 180;
const FADE_OUT_MS = 150;

const BOX_CLASS_LIST =
  'relative max-w-[calc(100vw-10px)] rounded-md border border-line bg-surface-2 px-2 py-1 text-xs text-ink shadow-md outline-none transition-opacity data-[state=hidden]:opacity-0';

/** A tooltip on one element. Most are never seen, so its floating box is made when it is first asked for. */
export function createFloatingTip(element: Element, settings: TipSettings): FloatingTip {
  let latest = settings;
  let tip: Instance | undefined;

  function make({ type }: Event): void {
    if (!(latest.trigger ?? DEFAULT_TRIGGER).includes(type)) return;
    stopWaiting();
    tip = tippy(element, { ...propsOf(latest), showOnCreate: true });
  }
  function stopWaiting(): void {
    element.removeEventListener('mouseenter', make);
    element.removeEventListener('focus', make);
  }
  element.addEventListener('mouseenter', make);
  element.addEventListener('focus', make);

  return {
    set(next) {
      latest = next;
      tip?.setProps(propsOf(next));
    },
    destroy() {
      stopWaiting();
      if (tip) destroy(tip);
    },
  };
}

/**
 * One tooltip for a whole box, shown on the nearest element that matches `target` around the pointer or the
 * focus. Only that one has a floating box, so a table may draw and drop rows at will. (The library's own
 * delegation keeps a box for each element ever touched, and shows two where one lies in another.)
 */
export function createDelegatedTip(box: Element, target: string, settings: TipSettings): { destroy(): void } {
  const trigger = settings.trigger ?? DEFAULT_TRIGGER;
  let current: Instance | undefined;

  function moveTo(event: Event): void {
    const at = event.target instanceof Element ? event.target.closest(target) : null;
    // Back under the pointer it opens by itself; of a focus further in it hears nothing.
    if (at && at === current?.reference && (event.type === 'mouseover' || at.matches(':hover'))) return;
    if (current) retire(current);
    current = at && box.contains(at) ? tippy(at, { ...propsOf(settings), showOnCreate: true }) : undefined;
  }

  /** A focus inside the element leaves without the element hearing of it. */
  function loseFocus(event: Event): void {
    if (!current || current.reference.matches(':hover')) return;
    const next = event instanceof FocusEvent ? event.relatedTarget : null;
    if (next instanceof Node && current.reference.contains(next)) return;
    retire(current);
    current = undefined;
  }

  if (trigger.includes('mouseenter')) box.addEventListener('mouseover', moveTo);
  if (trigger.includes('focus')) {
    box.addEventListener('focusin', moveTo);
    box.addEventListener('focusout', loseFocus);
  }

  return {
    destroy() {
      box.removeEventListener('mouseover', moveTo);
      box.removeEventListener('focusin', moveTo);
      box.removeEventListener('focusout', loseFocus);
      if (current) destroy(current);
    },
  };
}

/** Lets a tooltip that shows fade out before it goes. */
function retire(tip: Instance): void {
  if (!tip.state.isMounted) return destroy(tip);
  tip.setProps({ trigger: 'manual' });
  tip.clearDelayTimeouts();
  tip.hide();
  // Not left to the library's word that it is hidden: one that closes before its first frame never says so.
  setTimeout(() => destroy(tip), FADE_OUT_MS);
}

function destroy(tip: Instance): void {
  // From the moment it is asked to show the library listens for presses on the page, and stops only as a tooltip
  // that shows hides: one that goes before it came would be held by the page and hear the next press.
  tip.state.isVisible = true;
  tip.destroy();
}

/** Whole every time: the library keeps an older setting that a newer record leaves out. */
function propsOf(settings: TipSettings): Partial<Props> {
  return {
    content: settings.content ?? '',
    placement: settings.placement ?? 'top',
    trigger: settings.trigger ?? DEFAULT_TRIGGER,
    delay: settings.delay ?? 0,
    duration: settings.duration ?? [FADE_IN_MS, FADE_OUT_MS],
    popperOptions: { strategy: settings.strategy ?? 'absolute' },
    onShow: (tip) => settings.onShow?.(tip),
    onCreate: wearLook,
    arrow: false,
    offset: [0, 6],
    // How the words reach a screen reader is settled by our own rules.
    aria: { content: null, expanded: false },
  };
}

function wearLook(tip: Instance): void {
  tip.popper.firstElementChild?.classList.add(...BOX_CLASS_LIST.split(' '));
}
