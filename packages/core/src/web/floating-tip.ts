import tippy, { delegate, type Instance, type Props } from 'tippy.js';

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
  /** "mouseenter focus" unless told otherwise. */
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

const BOX_CLASS_LIST =
  'relative max-w-[calc(100vw-10px)] rounded-md border border-line bg-surface-2 px-2 py-1 text-xs text-ink shadow-md outline-none transition-opacity data-[state=hidden]:opacity-0';

/** A tooltip on one element. */
export function createFloatingTip(element: Element, settings: TipSettings): FloatingTip {
  const tip = tippy(element, propsOf(settings));
  return { set: (next) => tip.setProps(propsOf(next)), destroy: () => tip.destroy() };
}

/** One tooltip for a whole box, shown on whichever element inside it matches `target`. */
export function createDelegatedTip(box: Element, target: string, settings: TipSettings): { destroy(): void } {
  const tip = delegate(box, { ...propsOf(settings), target });
  return { destroy: () => tip.destroy() };
}

/** Whole every time: the library keeps an older setting that a newer record leaves out. */
function propsOf(settings: TipSettings): Partial<Props> {
  return {
    content: settings.content ?? '',
    placement: settings.placement ?? 'top',
    trigger: settings.trigger ?? 'mouseenter focus',
    delay: settings.delay ?? 0,
    duration: settings.duration ?? [180, 150],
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
