import { nullIfRefused } from '../chrome/cdp-connection';
import { describeNode } from '../page-acting/page-elements';
import type { PageDriver } from '../tab-page/page-driver';
import { cutPageText } from './cut-page-text';
import { labelsOf, maskSecretFields } from './mask-secret-fields';
import { framesOf, reachableFrames, readListed, siteOfFrame, siteOfSource } from './page-frames';
import { has, INTERACTIVE_ROLES, isInteractive, type NodeProperty, type PageNode, walk } from './page-node';

const OTHER_SITE_FRAME = '(a frame of another website, {site}: not read)';
const UNREAD_FRAME = '(a frame that could not be read)';

const HOLDER_ROLES = new Set(['Iframe', 'IframePresentational', 'PluginObject', 'EmbeddedObject']);
/** An editor can contain a whole document. The agent can read the rest as the page's text. */
const MOST_EDITOR_CHARACTERS = 1_000;

interface FrameNodes {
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
  await addFrames(driver, nodes);
  markClicked(roots, await elementsWithClicks(driver));
  await maskSecretFields(driver, roots);
  return roots;
}

async function addFrames(driver: PageDriver, mainNodes: PageNode[]): Promise<void> {
  const holdersAmong = (nodes: PageNode[]) => nodes.filter(({ role }) => HOLDER_ROLES.has(role));
  const holders = holdersAmong(mainNodes);
  if (holders.length === 0) return;

  const frames = await framesOf(driver);
  const tabSite = siteOfFrame(frames.main);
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
    const site = frame ? siteOfFrame(frame) : element && siteOfSource(element.attributes, pageAddress);
    if (site !== null && site !== tabSite) {
      holder.frameNote = OTHER_SITE_FRAME.replace('{site}', () => site);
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
    holder.children.push(...tree.roots);
    const address = site === null ? pageAddress : frame.url;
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
async function frameTreeOf(driver: PageDriver, frameId: string | undefined): Promise<FrameNodes> {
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

/** The ids of the elements that the page's scripts let a person click. */
async function elementsWithClicks(driver: PageDriver): Promise<ReadonlySet<number | undefined>> {
  const snapshot = await driver
    .send<{ documents: { nodes: { backendNodeId: number[]; isClickable: { index: number[] } } }[] }>(
      'DOMSnapshot.captureSnapshot',
      { computedStyles: [] },
    )
    .catch(nullIfRefused);
  const documents = snapshot?.documents ?? [];
  return new Set(
    documents.flatMap(({ nodes }) => nodes.isClickable.index.map((place) => nodes.backendNodeId[place])),
  );
}

/** With more text, only a label is clicked for what it says. Any other element is then an area of the page. */
const MOST_CLICKED_CHARACTERS = 200;
/** Most of these elements are only read. But a person acts on one that has a name and can have the focus. */
const CLICKED_IF_FOCUSABLE = new Set(['gridcell', 'columnheader', 'generic', 'image']);

/**
 * Marks the elements that a person clicks although their role does not tell so, and names them by their text:
 * - The days of many calendars are cells that can have the focus. But a click on a cell with a button in it could press
 *   that button.
 * - Many pages make their buttons, lists and cards of plain elements. Of those inside one another, only the innermost is
 *   marked, because the ones around it often only close a menu or count the clicks.
 * - Many pages hide a radio button or the field for a file, and draw their own in its label.
 */
function markClicked(roots: readonly PageNode[], clicked: ReadonlySet<number | undefined>): void {
  const nodes = Array.from(walk(roots), ({ node }) => node);
  const labelsOfShownControls = new Set<number | undefined>(nodes.flatMap(labelsOf));
  const aroundControls = new Set<PageNode | undefined>();
  for (const node of nodes.toReversed()) {
    const isFocusable = CLICKED_IF_FOCUSABLE.has(node.role) && node.name !== '' && has(node, 'focusable');
    if (isFocusable && !aroundControls.has(node)) node.takesClicks = true;
    if (INTERACTIVE_ROLES.has(node.role) || aroundControls.has(node)) aroundControls.add(node.parent);
  }
  const inside = new Set<PageNode>();
  for (const node of nodes)
    if (node.parent && (inside.has(node.parent) || isInteractive(node.parent))) inside.add(node);

  const around = new Set<PageNode | undefined>();
  const texts = new Map<PageNode | undefined, string>();
  const isClicked = (node: PageNode, text: string) =>
    clicked.has(node.backendNodeId) &&
    (node.role === 'LabelText'
      ? !labelsOfShownControls.has(node.backendNodeId)
      : text.length <= MOST_CLICKED_CHARACTERS &&
        !inside.has(node) &&
        !around.has(node) &&
        !has(node, 'editable'));
  // Begins with the innermost elements. Each text is cut, so that a page with any depth is read in a short time.
  for (const node of nodes.toReversed()) {
    const { role, ignored, parent } = node;
    const text = node.name || (texts.get(node) ?? '');
    if (text !== '' && !ignored && role !== 'StaticText' && isClicked(node, text)) {
      node.name = cutPageText(text, MOST_CLICKED_CHARACTERS);
      node.takesClicks = true;
    }
    if (isInteractive(node) || around.has(node)) around.add(parent);
    const joined = `${text} ${texts.get(parent) ?? ''}`.trim();
    texts.set(parent, joined.slice(0, MOST_CLICKED_CHARACTERS + 1));
  }
}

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
  return {
    role: String(node.role?.value ?? ''),
    // Only some versions of Chrome trim the label.
    name: String(node.name?.value ?? '').trim(),
    value: String(node.value?.value ?? ''),
    ignored: node.ignored,
    properties: node.properties ?? [],
    backendNodeId: node.backendDOMNodeId,
    frameId,
    children: [],
  };
}
