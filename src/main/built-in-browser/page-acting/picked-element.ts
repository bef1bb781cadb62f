import { nullIfRefused } from '../chrome/cdp-connection';
import { isOtherPlace, placeOf } from '../page-reading/control-place';
import { INTERACTIVE_ROLES } from '../page-reading/page-node';
import { frameTreeOf } from '../page-reading/page-tree';
import type { PageDriver } from '../tab-page/page-driver';
import { type DescribedElement, describeNode } from './page-elements';

/** The element that a reference names, or null if the reference is stale. */
export async function described(driver: PageDriver, ref: string): Promise<DescribedElement | null> {
  const backendNodeId = driver.nodeOf(ref);
  const place = driver.placeOf(ref);
  if (backendNodeId === undefined || !place) return null;
  const tree = await frameTreeOf(driver, driver.frameOf(ref)).catch(nullIfRefused);
  const control = tree?.nodes.find(
    (node) => node.backendNodeId === backendNodeId && INTERACTIVE_ROLES.has(node.role),
  );
  // Beside subtitles or changing pictures, a button would otherwise be refused again after each new read.
  const wasReadAgain = (driver.refusals.get(ref) ?? place) !== place;
  if (control && isOtherPlace(place, placeOf(control, place.entryId), !wasReadAgain)) {
    driver.refusals.set(ref, place);
    return null;
  }
  return describeNode(driver, { backendNodeId });
}
