import { edgesOf, pageScroller, scrollableAncestor } from '@velmora/editor/content-editor/scroll-panes';
import { prefersReducedMotion } from '@velmora/ui/prefers-reduced-motion';

/** How far below the top of its box an element comes to rest, in pixels. */
const GAP = 30;

/** By the box that scrolls, the function that stops its animation. */
const stops = new WeakMap<Element, () => void>();

/** Eases the box of `element` until the element stands at its top. The person's own scrolling ends it. */
export function smoothScrollTo(element: Element, duration: number): void {
  const box = scrollableAncestor(element) ?? pageScroller();
  stops.get(box)?.();
  const ended = new AbortController();
  const stop = () => ended.abort();
  stops.set(box, stop);
  for (const hand of ['wheel', 'pointerdown', 'keydown']) {
    window.addEventListener(hand, stop, { passive: true, signal: ended.signal });
  }

  const from = box.scrollTop;
  let began: number | null = null;
  const step = (now: number) => {
    if (ended.signal.aborted) return;
    began ??= now;
    const progress = duration > 0 && !prefersReducedMotion() ? Math.min((now - began) / duration, 1) : 1;
    // Measured at each step, since a picture that loads above moves the element.
    const to = box.scrollTop + element.getBoundingClientRect().top - edgesOf(box).top - GAP;
    box.scrollTo({ top: from + (to - from) * eased(progress), behavior: 'instant' });
    if (progress < 1 && element.isConnected) requestAnimationFrame(step);
    else stop();
  };
  requestAnimationFrame(step);
}

const eased = (progress: number) => (progress < 0.5 ? 4 * progress ** 3 : 1 - (2 - 2 * progress) ** 3 / 2);
