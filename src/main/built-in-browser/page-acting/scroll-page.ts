import { readPageView } from '../tab-page/page-view';
import { type DescribedElement, elementCaller } from '../tab-page/page-elements';
import { type ActAnswer, ACTED, type ActingPage, pointAt, STALE_REF } from './acting-page';
import { focusedElement, OTHER_WEBSITE } from './focused-element';
import { described } from './picked-element';

export interface Scroll {
  /** An element to scroll into view. Direction and amount are then ignored. */
  readonly ref?: string;
  readonly direction: 'up' | 'down';
  /** How many steps the wheel turns. */
  readonly amount: number;
}

const STEP_PIXELS = 100;

/** Component libraries make their number fields of text fields, and handle the wheel themselves. */
const isNumberField = ({ attributes }: DescribedElement) =>
  ['type', 'inputmode', 'role'].some((name) =>
    /^(number|numeric|decimal|spinbutton)$/i.test(attributes.get(name) ?? ''),
  );

export async function scrollPage(page: ActingPage, { ref, direction, amount }: Scroll): Promise<ActAnswer> {
  const { driver, showCursor } = page;
  if (ref !== undefined) {
    const element = await described(driver, ref);
    return element && (await pointAt(page, element, driver.frameOf(ref), false)) ? ACTED : STALE_REF;
  }

  const focused = await focusedElement(driver);
  // In a number field that has the focus, the wheel would change the number that was just typed.
  if (focused && focused !== OTHER_WEBSITE && isNumberField(focused)) {
    const call = await elementCaller(driver, focused.frameId, focused.backendNodeId);
    await call('function () { this.blur(); }');
  }

  const { centre } = await readPageView(driver);
  await showCursor(centre, false);
  const deltaY = direction === 'up' ? -STEP_PIXELS : STEP_PIXELS;
  // Scrolls one step at a time, so that a page which loads more content as it scrolls notices each step.
  for (let step = 0; step < amount; step++) {
    await driver.send('Input.dispatchMouseEvent', { type: 'mouseWheel', ...centre, deltaX: 0, deltaY });
  }
  return ACTED;
}
