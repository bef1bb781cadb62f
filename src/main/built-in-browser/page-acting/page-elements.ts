import { nullIfRefused } from '../chrome/cdp-connection';
import type { PageDriver } from '../tab-page/page-driver';

export interface DescribedElement {
  readonly backendNodeId: number;
  /** In upper case: "SELECT". */
  readonly nodeName: string;
  /** By their names in lower case. */
  readonly attributes: ReadonlyMap<string, string>;
  /** The frame that the element holds, if it is an iframe or the like. */
  readonly heldFrameId: string | undefined;
}

interface ChromeNode {
  nodeName: string;
  /** Names and values in turn. */
  attributes?: string[];
  frameId?: string;
}

/** Returns null if Chrome cannot describe the node. */
export async function describeNode(
  driver: PageDriver,
  backendNodeId: number,
): Promise<DescribedElement | null> {
  const found = await driver
    .send<{ node: ChromeNode }>('DOM.describeNode', { backendNodeId })
    .catch(nullIfRefused);
  if (!found) return null;
  const { nodeName, attributes: list = [], frameId } = found.node;
  const attributes = new Map<string, string>();
  for (let at = 0; at < list.length; at += 2) attributes.set(list[at]!.toLowerCase(), list[at + 1] ?? '');
  return { backendNodeId, nodeName: nodeName.toUpperCase(), attributes, heldFrameId: frameId };
}

/** The element that a reference names, or null if the reference is stale. */
export async function described(driver: PageDriver, ref: string): Promise<DescribedElement | null> {
  const backendNodeId = driver.nodeOf(ref);
  return backendNodeId === undefined ? null : describeNode(driver, backendNodeId);
}

/** A password or payment card field. The card's word need not come first: "billing cc-number" is one too. */
export function isSecretField({ attributes }: Pick<DescribedElement, 'attributes'>): boolean {
  return (
    attributes.get('type')?.toLowerCase() === 'password' ||
    /(^|\s)cc-/i.test(attributes.get('autocomplete') ?? '')
  );
}

/** Makes a world beside the page's own: the page's scripts neither see what runs there nor change what it returns. */
export async function isolatedWorld(driver: PageDriver, frameId: string, worldName: string): Promise<number> {
  const world = await driver.send<{ executionContextId: number }>('Page.createIsolatedWorld', {
    frameId,
    worldName,
  });
  return world.executionContextId;
}

/** Runs one of the program's own fixed functions with the element as `this`. The agent supplies values, never code. */
export async function callOn(
  driver: PageDriver,
  ref: string,
  backendNodeId: number,
  functionDeclaration: string,
  values: unknown[] = [],
): Promise<unknown> {
  const executionContextId = await isolatedWorld(
    driver,
    driver.frameOf(ref) ?? driver.mainFrameId,
    'velmora-act',
  );
  const { object } = await driver.send<{ object: { objectId: string } }>('DOM.resolveNode', {
    backendNodeId,
    executionContextId,
  });
  const { result } = await driver.send<{ result: { value?: unknown } }>('Runtime.callFunctionOn', {
    objectId: object.objectId,
    functionDeclaration,
    arguments: values.map((value) => ({ value })),
    returnByValue: true,
  });
  return result.value;
}
