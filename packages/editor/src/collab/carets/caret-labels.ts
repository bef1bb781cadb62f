import { CARET_MARK, LABEL_HIDDEN } from './caret-drawings';

export interface CaretLines {
  /** For when a caret may have moved under a resting mouse. */
  refresh(): void;
  stop(): void;
}

/** A line is taller than its letters, so a mouse this share of a bar's height above or below it still counts. */
const SLACK = 0.25;

/** Shows the names of the carets on the line under the mouse. Boxes are read at most once a frame. */
export function watchCaretLines(root: HTMLElement): CaretLines {
  const listening = new AbortController();
  let y: number | null = null;
  let frame: number | null = null;

  function sweepAt(next: number | null): void {
    y = next;
    frame ??= requestAnimationFrame(() => {
      frame = null;
      sweepCaretLabels(root, y);
    });
  }

  root.addEventListener('mousemove', (event) => sweepAt(event.clientY), { signal: listening.signal });
  root.addEventListener('mouseleave', () => sweepAt(null), { signal: listening.signal });

  return {
    refresh() {
      if (y !== null) sweepAt(y);
    },
    stop() {
      listening.abort();
      if (frame !== null) cancelAnimationFrame(frame);
      y = null;
      sweepCaretLabels(root, null);
    },
  };
}

export function sweepCaretLabels(root: HTMLElement, y: number | null): void {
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
