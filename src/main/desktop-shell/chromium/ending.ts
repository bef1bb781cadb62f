import { createListeners } from '@velmora/core/async/listeners';
import type { Off, Prevent } from '../desktop-shell';
import { isPrevented } from './is-prevented';
import type { StandInWindow } from './window';

/**
 * Ends a program in the right order: it asks whether the program may quit, closes its windows, reports that it will
 * quit, and exits.
 */
export interface Ending {
  quit(): void;
  /** Ends the program without asking anybody. Only the exit itself is reported. */
  endAtOnce(): Promise<void>;
  windowClosed(): void;
  /** Must be called when a page refuses to close, which cancels the quit. */
  stayed(): void;
  onQuitAsked(listener: (prevent: Prevent) => void): Off;
  onLastMoment(listener: (prevent: Prevent) => void): Off;
  onEnded(listener: (exitCode: number) => void): Off;
  onAllWindowsClosed(listener: () => void): Off;
}

export function createEnding(windows: () => readonly StandInWindow[], end: () => Promise<void>): Ending {
  const quitAsked = createListeners<[Prevent]>();
  const lastMoment = createListeners<[Prevent]>();
  const ended = createListeners<[number]>();
  const allWindowsClosed = createListeners();
  let isQuitting = false;
  let isOver = false;

  function endUnlessHeld(): void {
    if (isPrevented((prevent) => lastMoment.tell(prevent))) {
      isQuitting = false;
      return;
    }
    void endAtOnce();
  }

  function endAtOnce(): Promise<void> {
    if (!isOver) {
      isOver = true;
      ended.tell(0);
    }
    return end();
  }

  const ending: Ending = {
    quit() {
      if (isOver || isPrevented((prevent) => quitAsked.tell(prevent))) return;
      isQuitting = true;
      if (windows().length === 0) endUnlessHeld();
      for (const window of windows()) window.close();
    },
    endAtOnce,
    windowClosed() {
      if (isOver || windows().length > 0) return;
      if (isQuitting) endUnlessHeld();
      else if (allWindowsClosed.hasListeners()) allWindowsClosed.tell();
      else ending.quit();
    },
    stayed() {
      isQuitting = false;
    },
    onQuitAsked: quitAsked.on,
    onLastMoment: lastMoment.on,
    onEnded: ended.on,
    onAllWindowsClosed: allWindowsClosed.on,
  };
  return ending;
}
