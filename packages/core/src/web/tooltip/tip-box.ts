import { systemTimers } from '../../time/timers';
import type { TipSettings } from './floating-tip';

/** The element of a tooltip while it is shown. */
export interface TipBox {
  set(settings: TipSettings): void;
  /** Fades the tooltip out and then removes it. */
  fadeOut(): void;
  remove(): void;
}

const FADE_MS: [number, number] = [180, 150];

const BOX_CLASS =
  'pointer-events-none top-0 left-0 z-9999 w-max max-h-[50vh] max-w-[min(350px,100vw-10px)] overflow-clip rounded-md border border-line bg-surface-2 px-2 py-1 text-xs wrap-break-word text-ink shadow-md transition-opacity data-[state=hidden]:opacity-0';

/**
 * Creates the tooltip, which fades in once it is positioned. `onLost` is called when the element was removed or hidden.
 */
export function drawTipBox(element: Element, first: TipSettings, onLost: () => void): TipBox {
  const box = element.ownerDocument.createElement('div');
  box.className = BOX_CLASS;
  box.role = 'tooltip';
  box.dataset.state = 'hidden';
  element.ownerDocument.body.append(box);

  let settings = first;
  let isLeaving = false;
  let stopPlacing = () => {};
  set(first);

  function set(next: TipSettings): void {
    settings = next;
    box.replaceChildren(settings.content ?? '');
    box.style.position = settings.strategy ?? 'absolute';
    box.style.transitionDuration = `${openAndCloseMs(settings.duration ?? FADE_MS)[0]}ms`;
    place().catch((error: unknown) => console.warn('[tooltip] the box could not be placed:', error));
  }

  async function place(): Promise<void> {
    // Loaded only now, so that it is not part of the first load.
    const { placeTip } = await import('./place-tip');
    if (isLeaving) return;
    stopPlacing();
    stopPlacing = placeTip(element, box, {
      placement: settings.placement ?? 'top',
      strategy: settings.strategy ?? 'absolute',
      onPlaced: () => void (box.dataset.state = 'visible'),
      onLost,
    });
  }

  function leave(): void {
    isLeaving = true;
    stopPlacing();
  }

  return {
    set,
    fadeOut() {
      leave();
      const [, ms] = openAndCloseMs(settings.duration ?? FADE_MS);
      box.style.transitionDuration = `${ms}ms`;
      box.dataset.state = 'hidden';
      systemTimers.after(ms, () => box.remove());
    },
    remove() {
      leave();
      box.remove();
    },
  };
}

/** The times for opening and closing a tooltip. A single number applies to both. */
export const openAndCloseMs = (ms: number | [number, number]): [number, number] =>
  typeof ms === 'number' ? [ms, ms] : ms;
