import type { Point } from '../../desktop-shell/desktop-shell';
import { ChromeRefusal } from '../chrome/cdp-connection';
import type { PageDriver } from '../tab-page/page-driver';
import type { DescribedElement } from './page-elements';

/** What an act works with. */
export interface ActingPage {
  readonly driver: PageDriver;
  showCursor(place: Point, pulse: boolean): Promise<void>;
}

export type ActAnswer = { ok: true } | { ok: false; reason: 'stale_ref' | 'secret_field' | 'no_option' };

export const ACTED: ActAnswer = { ok: true };
export const STALE_REF: ActAnswer = { ok: false, reason: 'stale_ref' };

/**
 * Brings the element into view and shows the cursor at its centre, which it returns. Returns null if the page has
 * removed the element: Chrome still describes such an element for as long as it is in memory.
 */
export async function pointAt(
  { driver, showCursor }: ActingPage,
  { backendNodeId }: DescribedElement,
  pulse: boolean,
): Promise<Point | null> {
  try {
    await driver.send('DOM.scrollIntoViewIfNeeded', { backendNodeId });
  } catch (error) {
    if (error instanceof ChromeRefusal && error.message.includes('detached')) return null;
    throw error;
  }
  // A link that wraps has one box for each line, and the middle of them all may lie beside it.
  const { quads } = await driver.send<{ quads: number[][] }>('DOM.getContentQuads', { backendNodeId });
  const [box] = quads;
  if (!box) throw new Error('The element is not shown on the page.');

  const mean = (first: number) => (box[first]! + box[first + 2]! + box[first + 4]! + box[first + 6]!) / 4;
  const centre = { x: mean(0), y: mean(1) };
  await showCursor(centre, pulse);
  return centre;
}
