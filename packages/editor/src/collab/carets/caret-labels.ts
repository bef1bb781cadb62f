import { CARET_MARK, LABEL_HIDDEN } from './caret-drawings';

export interface CaretLines {
  /** Must be called when a caret may have moved into or out of the line at the mouse pointer. */
  refresh(): void;
  stop(): void;
}

/**
 * A line is higher than its letters, so the mouse may be above or below the bar by this share of the bar's height.
 */
const SLACK = 0.25;

/** Shows the names of the carets in the line at the mouse pointer. Measures at most once per frame. */
export function watchCaretLines(root: HTMLElement): CaretLines {
  const listening = new AbortController();
  let y: number | null = null;
  let frame: number | null = null;

  function updateAt(next: number | null): void {
    y = next;
    frame ??= requestAnimationFrame(() => {
      frame = null;
      updateCaretLabels(root, y);
    });
  }

  root.addEventListener('mousemove', (event) => updateAt(event.clientY), { signal: listening.signal });
  root.addEventListener('mouseleave', () => updateAt(null), { signal: listening.signal });

  return {
    refresh() {
      if (y !== null) updateAt(y);
    },
    stop() {
      listening.abort();
      if (frame !== null) cancelAnimationFrame(frame);
      y = null;
      updateCaretLabels(root, null);
    },
  };
}

function updateCaretLabels(root: HTMLElement, y: number | null): void {
  for (const bar of root.querySelectorAll(`[${CARET_MARK}]`)) {
    const label = bar.firstElementChild;
    if (!(label instanceof HTMLElement)) continue;

    const box = bar.getBoundingClientRect();
    const isShown = y !== null && isOnLine(box, y);
    label.classList.toggle(LABEL_HIDDEN, !isShown);
    if (isShown) Object.assign(label.style, { top: `${box.bottom}px`, left: `${box.left}px` });
  }
}

export function isOnLine(
  { top, bottom, height }: Pick<DOMRect, 'top' | 'bottom' | 'height'>,
  y: number,
): boolean {
  return y >= top - height * SLACK && y <= bottom + height * SLACK;
}
