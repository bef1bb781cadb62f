import { websiteOf } from '@velmora/core/browser-request/website-of';
import { nullIfRefused } from '../chrome/cdp-connection';
import { ACT_WORLD, evaluateIn } from './page-elements';
import type { PageDriver } from './page-driver';

export interface PageFrame {
  readonly id: string;
  readonly parentId?: string;
  readonly url: string;
  /** Changes with each document. */
  readonly loaderId: string;
  /** The origin of the document, even if its address does not tell it. */
  readonly securityOrigin?: string;
  /** The address that could not be loaded. Only set on the page that Chrome shows in its place. */
  readonly unreachableUrl?: string;
}

/** The frames that run in the page's own process. Chrome gives most frames of other websites their own process. */
export interface PageFrames {
  readonly main: PageFrame;
  /** Each frame comes before the frames inside it. */
  readonly byId: ReadonlyMap<string, PageFrame>;
}

interface FrameTree {
  frame: PageFrame;
  childFrames?: FrameTree[];
}

/** Fails if the list of frames is too long. It is then unknown to which website the page belongs. */
export async function framesOf(driver: Pick<PageDriver, 'send'>): Promise<PageFrames> {
  const { frameTree } = await driver.send<{ frameTree: FrameTree }>('Page.getFrameTree');
  const byId = new Map<string, PageFrame>();
  const walk = ({ frame, childFrames = [] }: FrameTree) => {
    byId.set(frame.id, frame);
    childFrames.forEach(walk);
  };
  walk(frameTree);
  return { main: frameTree.frame, byId };
}

/**
 * Reads from a frame. Returns null if the frame has gone to another document since it was listed, because that may
 * belong to a website that the person has not approved.
 */
export async function readListed<Result>(
  driver: Pick<PageDriver, 'send'>,
  frame: PageFrame,
  read: () => Promise<Result>,
): Promise<Result | null> {
  const result = await read();
  const now = await framesOf(driver);
  return now.byId.get(frame.id)?.loaderId === frame.loaderId ? result : null;
}

/**
 * Returns the frames that the agent may read and act in, each with its document's origin, in document order: the main
 * frame, and the frames that belong to its website and are not inside a frame of another one.
 */
export async function reachableFrames(
  driver: Pick<PageDriver, 'send'>,
  { main, byId }: PageFrames,
): Promise<ReadonlyMap<string, string>> {
  const origins = await Promise.all(
    Array.from(byId.keys(), async (id) => [id, await originOf(driver, id).catch(nullIfRefused)] as const),
  );
  const reachable = new Map<string, string>();
  const tabWebsite = websiteOfFrame(main) ?? websiteOf(new Map(origins).get(main.id) ?? '');
  for (const [id, origin] of origins) {
    const { parentId } = byId.get(id)!;
    const website = websiteOf(origin ?? '');
    const isOwn =
      parentId !== undefined && reachable.has(parentId) && website !== null && website === tabWebsite;
    if (id === main.id || isOwn) reachable.set(id, origin ?? '');
  }
  return reachable;
}

/**
 * Returns the origin of a frame's document. For an empty page, that is the origin of the page that created it, which
 * its address does not tell. Returns "null" if the creator is unknown, as for a `data:` address.
 */
export const originOf = async (driver: Pick<PageDriver, 'send'>, frameId: string) =>
  String(await evaluateIn(driver, frameId, ACT_WORLD, 'origin'));

export const websiteOfFrame = (frame: PageFrame) => websiteOf(frame.url);

/** Returns the website of the `src` of a frame's element, resolved against the address of its page. */
export function websiteOfSource(
  attributes: ReadonlyMap<string, string>,
  pageAddress: string | undefined,
): string | null {
  const source = attributes.get('src') ?? attributes.get('data');
  if (attributes.has('srcdoc') || !source || !URL.canParse(source, pageAddress)) return null;
  return websiteOf(new URL(source, pageAddress).href);
}
