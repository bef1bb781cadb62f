import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import { cdp, commands } from 'vitest/browser';

/** Moves the real mouse to points of the canvas in the image editor. */
export function canvasInput(store: ImageEditorStore) {
  const stage = document.querySelector<HTMLElement>('[data-test="image-editor-stage"]')!;
  const paper = document.querySelector('[data-test="image-editor-paper"]')!;
  const clientOf = ({ x, y }: Point): Point => {
    const scale = store.getState().canvasZoom / 100;
    const corner = paper.getBoundingClientRect();
    return { x: corner.x + x * scale, y: corner.y + y * scale };
  };
  const moveTo = ({ x, y }: Point, steps = 3) => commands.moveMouse(x / innerWidth, y / innerHeight, steps);
  return {
    scrollBox: paper.parentElement!.parentElement!,
    clientOf,
    moveTo,
    move: (x: number, y: number) => moveTo(clientOf({ x, y })),
    /** The cursor over the stage. The cursor of a drag takes precedence over that of the layer below it. */
    cursor: () => stage.querySelector<HTMLElement>('.konvajs-content')!.style.cursor || stage.style.cursor,
  };
}

export const press = () => commands.setMouseButton('down');
export const release = () => commands.setMouseButton('up');

/**
 * Moves real fingers to these points of the window, or puts them down there. Without points, all fingers are lifted.
 */
export async function touch(
  type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel',
  ...fingers: Point[]
): Promise<void> {
  const touchPoints = fingers.map((finger, id) => ({ ...pagePointOf(finger), id }));
  await cdp().send('Input.dispatchTouchEvent', { type, touchPoints });
}

/** Converts a point of the test's frame to one of the window, because the test runner may scale the frame down. */
export function pagePointOf({ x, y }: Point): Point {
  const frame = window.frameElement!.getBoundingClientRect();
  const scale = frame.width / window.innerWidth;
  return { x: frame.x + x * scale, y: frame.y + y * scale };
}
