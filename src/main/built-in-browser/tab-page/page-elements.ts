import { nullIfRefused } from '../chrome/cdp-connection';
import type { PageDriver } from './page-driver';

export interface DescribedElement {
  readonly backendNodeId: number;
  /** The tag name in upper case, such as "SELECT". */
  readonly nodeName: string;
  /** The attributes by their names in lower case. */
  readonly attributes: ReadonlyMap<string, string>;
  /** The frame that the element holds, if it is an iframe or the like. */
  readonly heldFrameId: string | undefined;
  /** The root of the element's shadow tree, if a page gave it one. */
  readonly shadowRootId: number | undefined;
}

interface ChromeNode {
  backendNodeId: number;
  nodeName: string;
  /** Alternates between names and values. */
  attributes?: string[];
  frameId?: string;
  shadowRoots?: { backendNodeId: number; shadowRootType: 'user-agent' | 'open' | 'closed' }[];
}

/** The name of the isolated world in which the agent's actions, such as clicks, run their functions. */
export const ACT_WORLD = 'velmora-act';

/** Returns null if Chrome cannot describe the node. */
export async function describeNode(
  driver: PageDriver,
  by: { backendNodeId: number } | { objectId: string },
): Promise<DescribedElement | null> {
  const found = await driver.send<{ node: ChromeNode }>('DOM.describeNode', by).catch(nullIfRefused);
  if (!found) return null;
  const { backendNodeId, nodeName, attributes: list = [], frameId, shadowRoots = [] } = found.node;
  const attributes = new Map<string, string>();
  for (let at = 0; at < list.length; at += 2) attributes.set(list[at]!.toLowerCase(), list[at + 1] ?? '');
  return {
    backendNodeId,
    nodeName: nodeName.toUpperCase(),
    attributes,
    heldFrameId: frameId,
    shadowRootId: shadowRoots.find(({ shadowRootType }) => shadowRootType !== 'user-agent')?.backendNodeId,
  };
}

/** Creates an isolated world, in which the page's scripts can neither see what runs nor change what it returns. */
export async function isolatedWorld(
  driver: Pick<PageDriver, 'send'>,
  frameId: string,
  worldName: string,
): Promise<number> {
  const world = await driver.send<{ executionContextId: number }>('Page.createIsolatedWorld', {
    frameId,
    worldName,
  });
  return world.executionContextId;
}

/** Evaluates one of the program's own fixed expressions in a frame's isolated world. */
export async function evaluateIn(
  driver: Pick<PageDriver, 'send'>,
  frameId: string,
  worldName: string,
  expression: string,
): Promise<unknown> {
  const { result } = await driver.send<{ result: { value?: unknown } }>('Runtime.evaluate', {
    expression,
    contextId: await isolatedWorld(driver, frameId, worldName),
    returnByValue: true,
  });
  return result.value;
}

/** Runs one of the program's own fixed functions with an element as `this`. */
export type CallOnElement = (functionDeclaration: string, ...values: CallValue[]) => Promise<unknown>;
/** The agent supplies values, never code. An `objectId` names an element of the same world. */
export type CallValue = { value: unknown } | { objectId: string };

/** The functions run in a world of their own in the element's frame. */
export async function elementCaller(
  driver: PageDriver,
  frameId: string | undefined,
  backendNodeId: number,
  /** `userGesture` lets the function do what a page may only do when the person presses something. */
  options: { userGesture?: boolean } = {},
): Promise<CallOnElement> {
  const world = await isolatedWorld(driver, frameId ?? driver.mainFrameId, ACT_WORLD);
  const objectId = await objectOf(driver, world, backendNodeId);
  return async (functionDeclaration, ...values) => {
    const { result } = await driver.send<{ result: { value?: unknown } }>('Runtime.callFunctionOn', {
      ...options,
      objectId,
      functionDeclaration,
      arguments: values,
      returnByValue: true,
    });
    return result.value;
  };
}

export async function objectOf(driver: PageDriver, world: number, backendNodeId: number): Promise<string> {
  const { object } = await driver.send<{ object: { objectId: string } }>('DOM.resolveNode', {
    backendNodeId,
    executionContextId: world,
  });
  return object.objectId;
}

/** Runs a function once on the element that a reference names. */
export async function callOn(
  driver: PageDriver,
  ref: string,
  backendNodeId: number,
  functionDeclaration: string,
  values: unknown[] = [],
): Promise<unknown> {
  const call = await elementCaller(driver, driver.frameOf(ref), backendNodeId);
  return call(functionDeclaration, ...values.map((value) => ({ value })));
}

/** Like `callOn`, for a function that returns another element or null. */
export async function elementFrom(
  driver: PageDriver,
  ref: string,
  backendNodeId: number,
  functionDeclaration: string,
): Promise<DescribedElement | null> {
  const world = await isolatedWorld(driver, driver.frameOf(ref) ?? driver.mainFrameId, ACT_WORLD);
  const { result } = await driver.send<{ result: { objectId?: string } }>('Runtime.callFunctionOn', {
    objectId: await objectOf(driver, world, backendNodeId),
    functionDeclaration,
  });
  return result.objectId === undefined ? null : describeNode(driver, { objectId: result.objectId });
}
