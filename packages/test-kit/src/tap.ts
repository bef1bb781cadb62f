import { cdp } from 'vitest/browser';
import { elementOf, type Target } from './element-of';

/** Taps the middle of an element with a finger. */
export async function tap(target: Target): Promise<void> {
  const { left, top, width, height } = (await elementOf(target)).getBoundingClientRect();
  // The test runner may scale the test's frame down.
  const frame = window.frameElement!.getBoundingClientRect();
  const scale = frame.width / window.innerWidth;
  const point = { x: frame.left + (left + width / 2) * scale, y: frame.top + (top + height / 2) * scale };
  await cdp().send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [point] });
  await cdp().send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}
