import { systemTimers, type Timers } from '@velmora/core/time/timers';
import type { Point } from './menu-reference';
import { containsPoint, crossingArea, type Polygon, type Rectangle } from './crossing-area';

const OPEN_AFTER_MS = 100;
const CLOSE_AFTER_MS = 300;

/** Opens the menu of the row with this key. Null closes every menu. */
export type OpenSubmenu = (key: string | null) => void;

/**
 * Decides when the pointer opens the menus of a list whose rows each have one beside them. On its way from the open row
 * into that row's menu, the pointer may cross other rows without opening theirs:
 *
 *     ┌ row, open ──────┐┌ menu ─────┐
 *     └─────────────x───┘│           │
 *     ┌ row ────────── \ ┐│           │
 *     └──────────────── ▸└───────────┘
 */
export interface SubmenuHover {
  /** Must be called when another row has opened, or `open` has changed. `key` is null if no row is open. */
  follow(key: string | null, open: OpenSubmenu): void;
  rowMove(key: string, point: Point): void;
  /** `menu` is the rectangle of the row's menu, or null if none is shown. */
  rowLeave(key: string, point: Point, menu: Rectangle | null): void;
  menuEnter(key: string): void;
  menuLeave(key: string): void;
  /** Afterwards, nothing is opened any more. */
  dispose(): void;
}

export function createSubmenuHover(timers: Pick<Timers, 'after'> = systemTimers): SubmenuHover {
  let openKey: string | null = null;
  let open: OpenSubmenu = () => {};
  let hoveredRow: string | null = null;
  let isInMenu = false;
  let allowedArea: Polygon | null = null;
  let waitingOpen: { key: string; cancel: () => void } | null = null;
  let cancelWaitingClose: (() => void) | null = null;

  function cancelOpen(): void {
    waitingOpen?.cancel();
    waitingOpen = null;
  }

  function cancelClose(): void {
    cancelWaitingClose?.();
    cancelWaitingClose = null;
  }

  function openNow(key: string): void {
    cancelOpen();
    cancelClose();
    allowedArea = null;
    if (key !== openKey) open(key);
  }

  function closeLater(key: string): void {
    cancelClose();
    cancelWaitingClose = timers.after(CLOSE_AFTER_MS, () => {
      cancelWaitingClose = null;
      allowedArea = null;
      if (isInMenu || key !== openKey || hoveredRow === key) return;
      if (hoveredRow === null) open(null);
      else openNow(hoveredRow);
    });
  }

  return {
    follow(key, call) {
      if (key !== openKey) {
        isInMenu = false;
        allowedArea = null;
        cancelOpen();
        cancelClose();
      }
      openKey = key;
      open = call;
    },
    rowMove(key, point) {
      hoveredRow = key;
      if (allowedArea && key !== openKey && containsPoint(allowedArea, point)) return;
      allowedArea = null;
      if (key === openKey) {
        cancelOpen();
        cancelClose();
        return;
      }
      if (waitingOpen?.key === key) return;
      cancelOpen();
      waitingOpen = { key, cancel: timers.after(OPEN_AFTER_MS, () => openNow(key)) };
    },
    rowLeave(key, point, menu) {
      if (hoveredRow === key) hoveredRow = null;
      if (waitingOpen?.key === key) cancelOpen();
      if (key !== openKey) return;
      allowedArea = menu && crossingArea(point, menu);
      closeLater(key);
    },
    menuEnter(key) {
      if (key !== openKey) return;
      isInMenu = true;
      allowedArea = null;
      cancelClose();
    },
    menuLeave(key) {
      isInMenu = false;
      if (key === openKey) closeLater(key);
    },
    dispose() {
      cancelOpen();
      cancelClose();
      open = () => {};
    },
  };
}
