import { framesOf, reachableFrames } from '../tab-page/page-frames';
import type { PageDriver } from '../tab-page/page-driver';
import {
  ACT_WORLD,
  describeNode,
  type DescribedElement,
  isolatedWorld,
  objectOf,
} from '../tab-page/page-elements';

export interface FocusedElement extends DescribedElement {
  readonly frameId: string;
}

/** Chrome shows a PDF in a frame of its own viewer, which must not count as a frame of another website. */
const ACTIVE_ELEMENT = `document.contentType === 'application/pdf' ? document.body : document.activeElement`;
const ACTIVE_IN_ROOT = 'function () { return this.activeElement; }';

type ObjectResult = { result: { objectId?: string } };

/** Returned if the keys would go to a frame of another website. */
export const OTHER_WEBSITE = 'other website';

/** The element that gets the page's keys now, or null if none does. */
export async function focusedElement(
  driver: PageDriver,
): Promise<FocusedElement | typeof OTHER_WEBSITE | null> {
  const reachable = await reachableFrames(driver, await framesOf(driver));
  let frameId = driver.mainFrameId;
  for (;;) {
    const element = await activeElementOf(driver, frameId);
    if (element?.heldFrameId === undefined) return element && { ...element, frameId };
    if (!reachable.has(element.heldFrameId)) return OTHER_WEBSITE;
    frameId = element.heldFrameId;
  }
}

/** Like `focusedElement`, but throws if another website would get the keys. */
export async function mustFindFocus(driver: PageDriver): Promise<FocusedElement | null> {
  const focused = await focusedElement(driver);
  if (focused === OTHER_WEBSITE)
    throw new Error('The focus is in a frame of another website. Tab or a click can move it out.');
  return focused;
}

async function activeElementOf(driver: PageDriver, frameId: string): Promise<DescribedElement | null> {
  const world = await isolatedWorld(driver, frameId, ACT_WORLD);
  const send = (method: string, params: object) => driver.send<ObjectResult>(method, params);
  let active = await send('Runtime.evaluate', { expression: ACTIVE_ELEMENT, contextId: world });
  let element: DescribedElement | null = null;
  // A document only returns the outermost shadow host, and no script can look into closed shadow trees.
  while (active.result.objectId !== undefined) {
    element = await describeNode(driver, { objectId: active.result.objectId });
    if (element?.shadowRootId === undefined) break;
    const objectId = await objectOf(driver, world, element.shadowRootId);
    active = await send('Runtime.callFunctionOn', { objectId, functionDeclaration: ACTIVE_IN_ROOT });
  }
  return element;
}
