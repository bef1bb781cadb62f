import type { Timers } from '@velmora/core/time/timers';
import { withinTime } from '@velmora/core/time/within-time';
import type { Point } from '../../desktop-shell/desktop-shell';
import type { PageDriver } from '../tab-page/page-driver';
import { createCursorArrow } from './cursor-arrow';
import type { CursorLogLine, RedrawCause } from './cursor-log';
import { type ArrowColours, NORMAL_ARROW, PULSE_ARROW } from './overlay-shapes';
import type { WorkingFrame } from './working-frame';

/**
 * The agent's only cursor, shown on the page in which it acted last. Its functions never fail, because an act must
 * also work without the cursor.
 */
export interface ChromeCursor {
  /** Moves to a place in the page's CSS pixels. A pulse shows a click. */
  show(page: PageDriver, place: Point, pulse: boolean): Promise<void>;
  /** Moves to the centre of a page, unless the cursor is on that page already. */
  restOn(page: PageDriver): Promise<void>;
  /** Draws nothing on this page until `comeBack`, while the person takes over. */
  stepAside(page: PageDriver): void;
  comeBack(page: PageDriver): void;
  /** Must be called when the result of `framed` may have changed. */
  frameChanged(): void;
}

export interface ChromeCursorParts {
  readonly timers: Pick<Timers, 'after'>;
  log(line: CursorLogLine): void;
  readonly frame: WorkingFrame;
  /** Whether the page belongs to a conversation in which the agent is working, and so gets the glowing frame. */
  framed(page: PageDriver): boolean;
}

const CURSOR_PULSE_MS = 400;
/**
 * Nothing can be drawn on a page that is busy or still waits for its server. Such a page must not delay the request.
 */
const MOST_DRAWING_MS = 2_000;

interface Position {
  readonly page: PageDriver;
  /** Null means the viewport's centre. */
  readonly place: Point | null;
}

export function createChromeCursor({ timers, log, frame, framed }: ChromeCursorParts): ChromeCursor {
  const arrow = createCursorArrow();
  const pagesWithoutCursor = new WeakSet<PageDriver>();
  let position: Position | null = null;
  let stopFollowing: (() => void)[] = [];
  let cancelPulse = () => {};

  function refreshFrame(): void {
    const page = position?.page;
    if (page && !pagesWithoutCursor.has(page) && framed(page)) void frame.showOn(page);
    else frame.hide();
  }

  function moveTo(next: Position): void {
    const left = position?.page;
    cancelPulse();
    position = next;
    if (left === next.page) return;

    if (left) arrow.takeOff(left);
    for (const stop of stopFollowing) stop();
    stopFollowing = [
      // Chrome takes the arrow away with the old document.
      next.page.onPageChanged(() => drawAgain('new_document')),
      next.page.onViewResized(refreshFrame),
    ];
    refreshFrame();
  }

  async function draw(
    { page, place }: Position,
    colours: ArrowColours,
    after?: RedrawCause,
  ): Promise<boolean> {
    try {
      const drawing = arrow.draw(page, place, colours);
      const drawn = await withinTime(() => drawing, MOST_DRAWING_MS, timers);
      if (drawn) log({ drawn: true, ...drawn, ...(after && { after }) });
      return drawn !== null;
    } catch (error) {
      log({
        drawn: false,
        reason: 'failed',
        message: error instanceof Error ? error.message : String(error),
      });
      return false;
    }
  }

  function drawAgain(after: RedrawCause): void {
    cancelPulse();
    if (position && !pagesWithoutCursor.has(position.page)) void draw(position, NORMAL_ARROW, after);
    refreshFrame();
  }

  async function showAt(next: Position, pulse: boolean): Promise<void> {
    // The position follows the acts during a takeover too, so that the arrow comes back in the right place.
    moveTo(next);
    if (pagesWithoutCursor.has(next.page)) return log({ drawn: false, reason: 'stepped_aside' });

    const drew = await draw(next, pulse ? PULSE_ARROW : NORMAL_ARROW);
    if (!pulse || !drew || position !== next || pagesWithoutCursor.has(next.page)) return;
    cancelPulse = timers.after(CURSOR_PULSE_MS, () => {
      arrow.draw(next.page, next.place, NORMAL_ARROW).catch(() => {});
    });
  }

  return {
    show: (page, place, pulse) => showAt({ page, place }, pulse),
    async restOn(page) {
      if (position?.page !== page) await showAt({ page, place: null }, false);
    },
    stepAside(page) {
      pagesWithoutCursor.add(page);
      if (position?.page !== page) return;
      cancelPulse();
      arrow.takeOff(page);
      refreshFrame();
    },
    comeBack(page) {
      pagesWithoutCursor.delete(page);
      if (position?.page === page) drawAgain('takeover');
    },
    frameChanged: refreshFrame,
  };
}
