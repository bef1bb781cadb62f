import { nullIfRefused } from '../chrome/cdp-connection';
import { INTERACTIVE_ROLES } from '../page-reading/page-node';
import { frameTreeOf } from '../page-reading/page-tree';
import { isAsRead } from '../page-reading/read-controls';
import type { PageDriver } from '../tab-page/page-driver';
import { type DescribedElement, describeNode } from '../tab-page/page-elements';

/** The element that a reference names, or null if the reference is stale. */
export async function described(driver: PageDriver, ref: string): Promise<DescribedElement | null> {
  const backendNodeId = driver.nodeOf(ref);
  const read = driver.readingOf(ref);
  if (backendNodeId === undefined || !read) return null;
  const tree = await frameTreeOf(driver, driver.frameOf(ref)).catch(nullIfRefused);
  const control = tree?.nodes.find(
    (node) => node.backendNodeId === backendNodeId && INTERACTIVE_ROLES.has(node.role),
  );
  return control && isAsRead(read, control) ? describeNode(driver, { backendNodeId }) : null;
}
