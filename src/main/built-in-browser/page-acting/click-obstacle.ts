import type { Point } from '../../desktop-shell/desktop-shell';
import { nullIfRefused } from '../chrome/cdp-connection';
import type { PageDriver } from '../tab-page/page-driver';
import { describeNode, type DescribedElement, elementCaller, isolatedWorld, objectOf } from './page-elements';

/** What would get a click in place of the element that is meant. */
export interface ClickObstacle {
  /** In words for the agent. */
  readonly words: string;
  /** Another document would get the click, perhaps one of a website that the person has not approved. */
  readonly isFrame: boolean;
}

/**
 * Returns null if the click would reach the element: itself, something inside it, or its label. Otherwise returns the
 * beginning of the text of what lies there.
 */
const OBSTACLE = `function (hit) {
  // Chrome names a "::before" by an object that is no node.
  const found = hit instanceof Node ? hit : hit.element;
  const isWithin = (outer) => {
    for (let node = found; node; node = node.assignedSlot ?? node.parentNode ?? node.host)
      if (node === outer) return true;
    return false;
  };
  if (!found || isWithin(this)) return null;
  const control = found.closest('a[href], button, input, select, textarea');
  const isLabel = (label) => isWithin(label) && !(control && label.contains(control));
  if ([...(this.labels ?? [])].some(isLabel)) return null;
  return (found.innerText ?? '').trim().replace(/\\s+/g, ' ').slice(0, 80);
}`;

/** Returns null if a click at this place of the page's window reaches the element. */
export async function clickObstacle(
  driver: PageDriver,
  element: DescribedElement,
  frameId: string | undefined,
  place: Point,
): Promise<ClickObstacle | null> {
  const { cssLayoutViewport } = await driver.send<{ cssLayoutViewport: { pageX: number; pageY: number } }>(
    'Page.getLayoutMetrics',
  );
  const hit = await driver
    .send<{ backendNodeId: number; frameId: string }>('DOM.getNodeForLocation', {
      x: Math.floor(place.x + cssLayoutViewport.pageX),
      y: Math.floor(place.y + cssLayoutViewport.pageY),
    })
    .catch(nullIfRefused);
  if (!hit) return { words: 'The element lies outside of what the page shows.', isFrame: false };
  if (hit.backendNodeId === element.backendNodeId) return null;

  const ownFrame = frameId ?? driver.mainFrameId;
  const described = await describeNode(driver, { backendNodeId: hit.backendNodeId });
  if (hit.frameId !== ownFrame || described?.heldFrameId !== undefined)
    return { words: 'A frame lies over the element and would get the click.', isFrame: true };

  const world = await isolatedWorld(driver, ownFrame, 'velmora-act');
  const objectId = await objectOf(driver, world, hit.backendNodeId).catch(nullIfRefused);
  if (objectId === null) return null;
  const call = await elementCaller(driver, ownFrame, element.backendNodeId);
  const text = await call(OBSTACLE, { objectId });
  if (typeof text !== 'string') return null;
  return {
    words: `Something else lies over the element and would get the click${text && `: ${JSON.stringify(text)}`}.`,
    isFrame: false,
  };
}
