import { edgesOf, pageScroller, scrollableAncestor } from '@velmora/editor/content-editor/scroll-panes';
import { prefersReducedMotion } from '@velmora/ui/prefers-reduced-motion';

/** The distance in pixels between the element and the top of the scrolling element at the end. */
const GAP = 30;

/** The functions that stop running animations. The keys are the scrolling elements. */
const stops = new WeakMap<Element, () => void>();

/** Scrolls smoothly until `element` is at the top. It stops when the person scrolls. */
export function smoothScrollTo(element: Element, duration: number): void {
  const box = scrollableAncestor(element) ?? pageScroller();
  stops.get(box)?.();
  const ended = new AbortController();
  const stop = () => ended.abort();
  stops.set(box, stop);
  for (const event of ['wheel', 'pointerdown', 'keydown']) {
    window.addEventListener(event, stop, { passive: true, signal: ended.signal });
  }

  const from = box.scrollTop;
  let began: number | null = null;
  const step = (now: number) => {
    if (ended.signal.aborted) return;
    began ??= now;
    const progress = duration > 0 && !prefersReducedMotion() ? Math.min((now - began) / duration, 1) : 1;
    // This is measured at each step, because a picture that loads above moves the element.
    const to = box.scrollTop + element.getBoundingClientRect().top - edgesOf(box).top - GAP;
    box.scrollTo({ top: from + (to - from) * eased(progress), behavior: 'instant' });
    if (progress < 1 && element.isConnected) requestAnimationFrame(step);
    else stop();
  };
  requestAnimationFrame(step);
}

const eased = (progress: number) => (progress < 0.5 ? 4 * progress ** 3 : 1 - (2 - 2 * progress) ** 3 / 2);
