import type { Point } from '../../desktop-shell/desktop-shell';
import { ChromeRefusal } from '../chrome/cdp-connection';
import type { PageDriver } from '../tab-page/page-driver';
import type { PageSearches } from '../tab-page/page-searches';
import { ACT_WORLD, type DescribedElement, isolatedWorld } from '../tab-page/page-elements';

/** What every act needs. */
export interface ActingPage {
  readonly driver: PageDriver;
  showCursor(place: Point, pulse: boolean): Promise<void>;
  /** Must be called before an act for which Chrome reports no load, such as a click on a download link. */
  downloadExpected(): void;
  followSearches(text: string): PageSearches;
}

/**
 * Whether the element is a link that downloads. Chrome reports no load when it is pressed, so a slow download would
 * only begin after the act.
 */
export const isDownloadLink = ({ nodeName, attributes }: DescribedElement) =>
  nodeName === 'A' && attributes.has('download');

export type ActAnswer =
  /** `confirm` is called once the page has settled, and throws if the act had no effect. */
  { ok: true; confirm?(): Promise<void> } | { ok: false; reason: 'stale_ref' | 'secret_field' | 'no_option' };

export const ACTED: ActAnswer = { ok: true };
export const STALE_REF: ActAnswer = { ok: false, reason: 'stale_ref' };
export const SECRET_FIELD: ActAnswer = { ok: false, reason: 'secret_field' };

const NOT_SHOWN = 'The element is not shown on the page.';
/** The operating system draws an open list, so its options have no position on the page. */
const OPTION_OF_LIST = 'The option belongs to a list. Choose it by the reference of the list.';

/**
 * Brings the element into view and shows the cursor at its centre, which it returns. Returns null if the page has
 * removed the element: Chrome still describes such an element for as long as it is in memory.
 */
export async function pointAt(
  { driver, showCursor }: ActingPage,
  { backendNodeId, nodeName }: DescribedElement,
  frameId: string | undefined,
  pulse: boolean,
): Promise<Point | null> {
  try {
    await driver.send('DOM.scrollIntoViewIfNeeded', { backendNodeId });
  } catch (error) {
    if (!(error instanceof ChromeRefusal)) throw error;
    if (error.message.includes('detached')) return null;
    if (!error.message.includes('layout object')) throw error;
    throw new Error(nodeName === 'OPTION' ? OPTION_OF_LIST : NOT_SHOWN, { cause: error });
  }
  // A link that wraps has one box for each line, and the centre of all of them may lie outside the link. Other
  // elements have an empty box around their blocks, or one for a hidden field inside.
  const { quads } = await driver.send<{ quads: number[][] }>('DOM.getContentQuads', { backendNodeId });
  const boxes = quads.map(boundsOf);
  const [box] = boxes.toSorted((a, b) => areaOf(b) - areaOf(a));
  if (!box) throw new Error(NOT_SHOWN);

  const { cssLayoutViewport: view } = await driver.send<{ cssLayoutViewport: LayoutViewport }>(
    'Page.getLayoutMetrics',
  );
  const zoom = frameId === undefined ? 1 : await zoomOf(driver, frameId);
  const centre = {
    x: middleOf(zoomed(box.x, zoom), view.clientWidth),
    y: middleOf(zoomed(box.y, zoom), view.clientHeight),
  };
  await showCursor(centre, pulse);
  return centre;
}

/**
 * The factor by which the page's styles enlarge the frame. Chrome ignores it when it reports the places of the
 * frame's elements.
 */
async function zoomOf(driver: PageDriver, frameId: string): Promise<number> {
  const [frame, page] = await Promise.all(
    [frameId, driver.mainFrameId].map(async (id) => {
      const { result } = await driver.send<{ result: { value: number } }>('Runtime.evaluate', {
        expression: 'devicePixelRatio',
        contextId: await isolatedWorld(driver, id, ACT_WORLD),
      });
      return result.value;
    }),
  );
  return frame! / page!;
}

const zoomed = ({ from, to }: Range, zoom: number): Range => ({ from: from * zoom, to: to * zoom });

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

/** The middle of the visible part, because an element can be longer than the window. */
function middleOf({ from, to }: Range, windowLength: number): number {
  const [first, last] = [Math.max(from, 0), Math.min(to, windowLength)];
  return first < last ? (first + last) / 2 : (from + to) / 2;
}
