import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import { cdp, commands } from 'vitest/browser';

/** The real mouse, by points of the canvas that the image editor on the page shows. */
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
    /** What the mouse shows over the stage: the cursor of a drag goes before that of what lies under it. */
    cursor: () => stage.querySelector<HTMLElement>('.konvajs-content')!.style.cursor || stage.style.cursor,
  };
}

export const press = () => commands.setMouseButton('down');
export const release = () => commands.setMouseButton('up');

/** Presses or moves real fingers, by points of the window. None lifts them all. */
export async function touch(
  type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel',
  ...fingers: Point[]
): Promise<void> {
  const touchPoints = fingers.map((finger, id) => ({ ...pagePointOf(finger), id }));
  await cdp().send('Input.dispatchTouchEvent', { type, touchPoints });
}

/** The tests' own frame may be drawn smaller than it is. */
export function pagePointOf({ x, y }: Point): Point {
  const frame = window.frameElement!.getBoundingClientRect();
  const scale = frame.width / window.innerWidth;
  return { x: frame.x + x * scale, y: frame.y + y * scale };
}
