import { lastAct } from '@velmora/core/web/press/at-press';
import { afterEach, expect, onTestFinished } from 'vitest';
import { commands } from 'vitest/browser';
import { elementOf, type Target } from './element-of';

declare module 'vitest/browser' {
  interface BrowserCommands {
    moveMouse(x: number, y: number, steps: number): Promise<void>;
    setMouseButton(state: 'down' | 'up', clickCount?: number): Promise<void>;
    clickAtTimes(
      x: number,
      y: number,
      times: readonly number[],
      firstCount?: number,
      isFromNow?: boolean,
    ): Promise<void>;
  }
}

/** After each test of the file, releases the mouse and moves it into the corner. */
export function resetMouseAfterEach(): void {
  afterEach(async () => {
    await commands.setMouseButton('up');
    await commands.moveMouse(0, 0, 1);
  });
}

/** The tests' frame is scaled, so the mouse can be at a slightly different point than the requested one. */
export const near = (value: number) => expect.closeTo(value, 1) as number;

/** Presses the real mouse on an element and holds it, for a test that looks at a drag while it is under way. */
export async function pickUp(target: Target) {
  let isHeld = true;
  await moveMouseTo(target, 0.5, 1);
  await commands.setMouseButton('down');
  onTestFinished(release);

  async function release(): Promise<void> {
    if (!isHeld) return;
    isHeld = false;
    await commands.setMouseButton('up');
  }

  return {
    /** `down` is how far down the element the pointer comes to rest: 0 is its top edge and 1 its bottom edge. */
    moveTo: (target: Target, down = 0.5) => moveMouseTo(target, down, 4),
    release,
  };
}

let lastPress = new PointerEvent('pointerdown');
window.addEventListener('pointerdown', (event) => (lastPress = event), true);

/**
 * The second click of a double click. It hits whatever is at the place of the first click by now, and carries a time
 * `pause` milliseconds after it, however long the test has waited.
 */
export function clickAgain(pause = 100): Promise<void> {
  const { clientX, clientY, timeStamp } = lastPress;
  const time = performance.timeOrigin + timeStamp + pause;
  return commands.clickAtTimes(clientX / innerWidth, clientY / innerHeight, [time], 2);
}

/** Waits until a change no longer counts as caused by the last press, for a test of a change by somebody else. */
export const untilHandRests = () =>
  expect.poll(() => new Event('now').timeStamp - lastAct().at).toBeGreaterThan(500);

/**
 * Clicks several times at the place where the element is now, `pause` milliseconds apart. The program sees exactly
 * that pace in the times of the events, however busy the computer is.
 */
export async function clickSteadily(target: Target, count: number, pause: number): Promise<void> {
  await moveMouseTo(target, 0.5, 1);
  const times = Array.from({ length: count }, (_, at) => at * pause);
  // A click that is handled long after its time would seem to come before the change that the last one has made.
  await commands.clickAtTimes(...(await pointOf(target, 0.5)), times, 1, true);
}

/** Clicks where the mouse rests on the element, without a movement, at these times in milliseconds from now. */
export async function clickHere(target: Target, times: readonly number[]): Promise<void> {
  // The computer may be busy until the command runs.
  const now = performance.timeOrigin + new Event('now').timeStamp;
  await commands.clickAtTimes(
    ...(await pointOf(target, 0.5)),
    times.map((time) => now + time),
  );
}

async function moveMouseTo(target: Target, down: number, steps: number): Promise<void> {
  await commands.moveMouse(...(await pointOf(target, down)), steps);
}

/** As fractions of the test's frame. */
async function pointOf(target: Target, down: number): Promise<[x: number, y: number]> {
  const { left, top, width, height } = (await elementOf(target)).getBoundingClientRect();
  return [(left + width / 2) / innerWidth, (top + height * down) / innerHeight];
}
