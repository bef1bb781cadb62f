import { nullIfRefused } from '../chrome/cdp-connection';
import { describeNode } from '../tab-page/page-elements';
import type { PageDriver } from '../tab-page/page-driver';
import {
  framesOf,
  reachableFrames,
  readListed,
  websiteOfFrame,
  websiteOfSource,
} from '../tab-page/page-frames';
import { cutPageText } from './cut-page-text';
import { maskSecretFields } from './mask-secret-fields';
import { INTERACTIVE_ROLES, type NodeProperty, type PageNode } from './page-node';
import { readControls } from './read-controls';

const OTHER_WEBSITE_FRAME = '(a frame of another website, {site}: not read)';
const UNREAD_FRAME = '(a frame that could not be read)';

const HOLDER_ROLES = new Set(['Iframe', 'IframePresentational', 'PluginObject', 'EmbeddedObject']);
/** An editor can contain a whole document. The agent can read the rest as the page's text. */
const MOST_EDITOR_CHARACTERS = 1_000;

export interface FrameNodes {
  readonly nodes: PageNode[];
  readonly roots: PageNode[];
}

/**
 * The roots of the page's accessibility tree, as far as the agent may see it. Frames of the tab's own website hang
 * under the elements that hold them. Frames of other websites are left out, because the person approved only the
 * tab's, and so are the values of secret fields.
 */
export async function treeOf(driver: PageDriver): Promise<PageNode[]> {
  const { nodes, roots } = await frameTreeOf(driver, undefined);
  readControls(roots);
  await addFrames(driver, nodes);
  await maskSecretFields(driver, roots);
  return roots;
}

async function addFrames(driver: PageDriver, mainNodes: PageNode[]): Promise<void> {
  const holdersAmong = (nodes: PageNode[]) => nodes.filter(({ role }) => HOLDER_ROLES.has(role));
  const holders = holdersAmong(mainNodes);
  if (holders.length === 0) return;

  const frames = await framesOf(driver);
  const tabWebsite = websiteOfFrame(frames.main);
  const reachable = await reachableFrames(driver, frames);
  const read = new Set<string>();
  // The queue grows while it is processed, because a frame that was read adds the frames inside it.
  const queue = holders.map((holder) => ({ holder, pageAddress: frames.main.url }));
  for (const { holder, pageAddress } of queue) {
    const element =
      holder.backendNodeId === undefined
        ? null
        : await describeNode(driver, { backendNodeId: holder.backendNodeId });
    const frame = element?.heldFrameId === undefined ? undefined : frames.byId.get(element.heldFrameId);
    const website = frame
      ? websiteOfFrame(frame)
      : element && websiteOfSource(element.attributes, pageAddress);
    if (website !== null && website !== tabWebsite) {
      holder.frameNote = OTHER_WEBSITE_FRAME.replace('{site}', () => website);
      continue;
    }

    const tree =
      frame &&
      reachable.has(frame.id) &&
      !read.has(frame.id) &&
      (await readListed(driver, frame, () => frameTreeOf(driver, frame.id)).catch(nullIfRefused));
    if (!frame || !tree) {
      holder.frameNote = UNREAD_FRAME;
      continue;
    }
    read.add(frame.id);
    readControls(tree.roots);
    holder.children.push(...tree.roots);
    const address = website === null ? pageAddress : frame.url;
    for (const inner of holdersAmong(tree.nodes)) queue.push({ holder: inner, pageAddress: address });
  }
}

type ChromeValue = { value?: string | number | boolean };

interface ChromeAxNode {
  nodeId: string;
  childIds?: string[];
  ignored: boolean;
  role?: ChromeValue;
  name?: ChromeValue;
  value?: ChromeValue;
  properties?: NodeProperty[];
  backendDOMNodeId?: number;
}

/** Chrome's node ids are only unique within one frame, so they are turned into links here. */
export async function frameTreeOf(driver: PageDriver, frameId: string | undefined): Promise<FrameNodes> {
  const response = await driver.send<{ nodes: ChromeAxNode[] }>('Accessibility.getFullAXTree', { frameId });
  // An inline text box only repeats one line of the text node above it.
  const read = response.nodes.filter(({ role }) => role?.value !== 'InlineTextBox');
  const byId = new Map(read.map((node) => [node.nodeId, pageNodeOf(node, frameId)]));
  for (const { nodeId, childIds = [] } of read) {
    const parent = byId.get(nodeId)!;
    for (const childId of childIds) {
      const child = byId.get(childId);
      if (!child || child.parent) continue;
      child.parent = parent;
      parent.children.push(child);
    }
  }
  const nodes = [...byId.values()];
  for (const node of nodes) {
    if (!isEditor(node)) continue;
    node.role = 'textbox';
    node.value = cutPageText(node.value.trim(), MOST_EDITOR_CHARACTERS);
  }
  return { nodes, roots: nodes.filter(({ parent }) => !parent) };
}

const has = (node: PageNode, property: string) => node.properties.some(({ name }) => name === property);

/**
 * Whether the node is the body of a rich-text editor. Chrome gives it the usual role of its element, such as
 * "generic", and marks it and everything inside it as editable.
 */
const isEditor = (node: PageNode) =>
  has(node, 'editable') &&
  has(node, 'focusable') &&
  !INTERACTIVE_ROLES.has(node.role) &&
  node.role !== 'RootWebArea' &&
  !(node.parent && has(node.parent, 'editable') && node.parent.role !== 'RootWebArea');

function pageNodeOf(node: ChromeAxNode, frameId: string | undefined): PageNode {
  // Chrome rounds the value of a number field to seven digits, but not its text.
  const exact = node.properties?.find(({ name }) => name === 'valuetext')?.value.value;
  return {
    role: String(node.role?.value ?? ''),
    // Only some versions of Chrome trim the label.
    name: String(node.name?.value ?? '').trim(),
    value: typeof exact === 'string' && exact !== '' ? exact : String(node.value?.value ?? ''),
    ignored: node.ignored,
    properties: node.properties ?? [],
    backendNodeId: node.backendDOMNodeId,
    frameId,
    children: [],
  };
}
