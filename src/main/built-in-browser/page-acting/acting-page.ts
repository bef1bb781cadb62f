import type { Point } from '../../desktop-shell/desktop-shell';
import { ChromeRefusal } from '../chrome/cdp-connection';
import type { PageDriver } from '../tab-page/page-driver';
import type { DescribedElement } from './page-elements';

/** What an act works with. */
export interface ActingPage {
  readonly driver: PageDriver;
  showCursor(place: Point, pulse: boolean): Promise<void>;
}

export type ActAnswer =
  /** `confirm` is called once the page has settled, and throws if the act came to nothing. */
  { ok: true; confirm?(): Promise<void> } | { ok: false; reason: 'stale_ref' | 'secret_field' | 'no_option' };

export const ACTED: ActAnswer = { ok: true };
export const STALE_REF: ActAnswer = { ok: false, reason: 'stale_ref' };
export const SECRET_FIELD: ActAnswer = { ok: false, reason: 'secret_field' };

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
  // A link that wraps has one box for each line, and the middle of them all may lie beside it. Others have an empty box
  // around their blocks, or one for a hidden field inside.
  const { quads } = await driver.send<{ quads: number[][] }>('DOM.getContentQuads', { backendNodeId });
  const boxes = quads.map(boundsOf);
  const [box] = boxes.toSorted((a, b) => areaOf(b) - areaOf(a));
  if (!box) throw new Error('The element is not shown on the page.');

  const { cssLayoutViewport: view } = await driver.send<{ cssLayoutViewport: LayoutViewport }>(
    'Page.getLayoutMetrics',
  );
  const centre = { x: middleOf(box.x, view.clientWidth), y: middleOf(box.y, view.clientHeight) };
  await showCursor(centre, pulse);
  return centre;
}

type LayoutViewport = { clientWidth: number; clientHeight: number };
type Range = { from: number; to: number };

type Box = { x: Range; y: Range };

const areaOf = ({ x, y }: Box) => (x.to - x.from) * (y.to - y.from);

function boundsOf(quad: number[]): Box {
  const rangeOf = (axis: 0 | 1): Range => {
    const values = quad.filter((_, place) => place % 2 === axis);
    return { from: Math.min(...values), to: Math.max(...values) };
  };
  return { x: rangeOf(0), y: rangeOf(1) };
}

/** The middle of the part that the page's window shows: an element can be longer than the window. */
function middleOf({ from, to }: Range, windowLength: number): number {
  const [first, last] = [Math.max(from, 0), Math.min(to, windowLength)];
  return first < last ? (first + last) / 2 : (from + to) / 2;
}
