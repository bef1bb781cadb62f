import type { Point } from '../../desktop-shell/desktop-shell';
import { nullIfRefused } from '../chrome/cdp-connection';
import type { PageDriver } from '../tab-page/page-driver';
import { WINDOW_MAY_WAIT } from '../tab-page/page-holdups';
import {
  ACT_WORLD,
  describeNode,
  type DescribedElement,
  elementCaller,
  evaluateIn,
  isolatedWorld,
  objectOf,
} from '../tab-page/page-elements';
import { ENTRIES, LINKS_AND_BUTTONS, OWN_PART } from './own-part';

/** What would receive a click instead of the element that is meant. */
export interface ClickObstacle {
  /** A description for the agent. */
  readonly words: string;
  /** Whether another document would receive the click, perhaps one of a website that the person has not approved. */
  readonly isFrame: boolean;
}

/**
 * Returns null if the click would reach the element or its label, and nothing in them that does something else. Otherwise
 * returns the beginning of the text of what would get the click.
 */
const OBSTACLE = `function (hit) {
  // For a "::before", Chrome returns an object that is not a node.
  const found = hit instanceof Node ? hit : hit.element;
  if (!found) return null;
  const around = (node) => {
    const nodes = [];
    for (; node; node = node.assignedSlot ?? node.parentNode ?? node.host) nodes.push(node);
    return nodes;
  };
  const outer = around(found);
  const pressed = outer.find((node) => node === this || node.matches?.('${ENTRIES}, ${LINKS_AND_BUTTONS}'));
  // A link around nothing but a button does what that button does, but a list is none of its entries.
  const isOwn = () => {
    const part = (${OWN_PART}).call(this);
    return part === this ? !pressed.matches('${ENTRIES}') : around(part).includes(pressed);
  };
  if (pressed === this || outer.includes(this) && isOwn()) return null;
  const control = found.closest('a[href], button, input, select, textarea');
  const isLabel = (label) => outer.includes(label) && !(control && label.contains(control));
  if ([...(this.labels ?? [])].some(isLabel)) return null;
  // Many pages hide a check box or a select box, and draw their own beside it. If a box has a label, that is clicked, but
  // the label of a switch may not work if it stands apart.
  const isHidden = !this.checkVisibility({ opacityProperty: true }) || getComputedStyle(this).pointerEvents === 'none';
  const common = around(this).find((node) => outer.includes(node));
  const labels = [...(this.labels ?? [])].filter((label) => this.role !== 'switch' || common?.contains(label));
  const isDrawn = this.matches('input[role=combobox]')
    || this.matches('[type=checkbox], [type=radio]') && labels.length === 0;
  if (isHidden && isDrawn
    && common?.querySelectorAll('a, button, input, select, textarea').length === 1) return null;
  return (found.innerText ?? '').trim().replace(/\\s+/g, ' ').slice(0, 80);
}`;

/** Finds the hosts of the shadow trees that hold the element. */
const HOSTS = `const hosts = [];
  for (let { host } = this.getRootNode(); host; host = host.getRootNode().host) hosts.push(host);`;

/**
 * The check before the click. For text that a component shows in a slot, Chrome names the component itself, although the
 * click reaches the button around that text.
 */
const OBSTACLE_AT_PLACE = `function (hit) {
  ${HOSTS}
  return hosts.includes(hit) ? null : (${OBSTACLE}).call(this, hit);
}`;

/**
 * The page may move between the last check and the click. So the click is checked again when it arrives, and dropped
 * if it would not reach the element. Only this one click is checked, since the next one may be the person's.
 */
const WATCH = `function () {
  const listening = new AbortController();
  const end = () => listening.abort();
  let isPressed = false;
  globalThis.clickObstacle = undefined;
  ${HOSTS}
  // For an element in a closed shadow tree, Chrome returns the tree's host.
  const isItsHost = (hit) => hosts.includes(hit) && !hit.shadowRoot;
  const obstacleAt = (hit) => isItsHost(hit) ? null : (${OBSTACLE}).call(this, hit);
  const isUnder = ({ clientX: x, clientY: y }) =>
    [...this.getClientRects()].some(({ left, right, top, bottom }) => left <= x && x <= right && top <= y && y <= bottom);
  const look = (event) => {
    if (!event.isTrusted) return;
    // A dialog or a stop during the press leaves it without a release.
    if (event.type === 'pointerdown' && isPressed) return end();
    isPressed ||= event.type === 'pointerdown';
    const hit = event.composedPath()[0];
    if (event.type === 'pointerdown') globalThis.clickObstacle = obstacleAt(hit);
    // If the page moves or disables the element between the press and the release, it gets no click. But a press may
    // also do its work at once, and then remove, hide or cover the element.
    if (event.type === 'pointerup' && globalThis.clickObstacle === null && this.getClientRects().length > 0
      && (obstacleAt(hit) === null || !isUnder(event))) globalThis.clickObstacle = undefined;
    // Many pages draw a form anew once a changed field has been left. The press then ends on a new button, which gets no click.
    if (event.type === 'pointerup' && !this.isConnected && hit.closest?.(this.localName)?.isEqualNode(this))
      globalThis.clickObstacle = undefined;
    if (event.type === 'click' && globalThis.clickObstacle === undefined && obstacleAt(hit) === null)
      globalThis.clickObstacle = null;
    // Many lists take the choice at the release and close at once, so that no click follows.
    if (event.type === 'pointerup' && obstacleAt(hit) === null && !this.disabled)
      scheduler.postTask(() => { if (!this.isConnected || this.disabled) globalThis.clickObstacle ??= null; });
    if (/up$|^click$/.test(event.type)) scheduler.postTask(end);
    if (typeof globalThis.clickObstacle !== 'string') return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click'])
    addEventListener(type, look, { capture: true, signal: listening.signal });
  // Unlike a timer, the page cannot clear this.
  scheduler.postTask(end, { delay: 5000 });
}`;

/** Another frame of the same website may have received the click, or the page hides it from later listeners. */
const NOT_SEEN = `It is not known whether the click has reached the element: the page may have moved just then. ${WINDOW_MAY_WAIT}`;

/** Returns a function that throws unless the click has reached the element. */
export async function watchClick(
  driver: PageDriver,
  element: DescribedElement,
  frameId: string | undefined,
): Promise<() => Promise<void>> {
  const ownFrame = frameId ?? driver.mainFrameId;
  await (
    await elementCaller(driver, ownFrame, element.backendNodeId)
  )(WATCH);
  return async () => {
    // The click may have opened another document, also in a frame.
    const found = "Object.hasOwn(globalThis, 'clickObstacle') ? clickObstacle : null";
    const text = await evaluateIn(driver, ownFrame, ACT_WORLD, found).catch(nullIfRefused);
    if (typeof text === 'string') throw new Error(`The page moved just then. ${wordsFor(text)}`);
    if (text === undefined) throw new Error(NOT_SEEN);
  };
}

const wordsFor = (text: string) =>
  `Something else lies over the element and would get the click${text && `: ${JSON.stringify(text)}`}.`;

/** Returns null if a click at this place of the page's window reaches the element. */
export async function clickObstacle(
  driver: PageDriver,
  element: DescribedElement,
  frameId: string | undefined,
  place: Point,
): Promise<ClickObstacle | null> {
  const { cssLayoutViewport } = await driver.send<{ cssLayoutViewport: { pageX: number; pageY: number } }>(
    'Page.getLayoutMetrics',
  );
  const hit = await driver
    .send<{ backendNodeId: number; frameId: string }>('DOM.getNodeForLocation', {
      x: Math.floor(place.x + cssLayoutViewport.pageX),
      y: Math.floor(place.y + cssLayoutViewport.pageY),
    })
    .catch(nullIfRefused);
  if (!hit) return { words: 'The element lies outside of what the page shows.', isFrame: false };
  if (hit.backendNodeId === element.backendNodeId) return null;

  const ownFrame = frameId ?? driver.mainFrameId;
  const described = await describeNode(driver, { backendNodeId: hit.backendNodeId });
  if (hit.frameId !== ownFrame || described?.heldFrameId !== undefined)
    return { words: 'A frame lies over the element and would get the click.', isFrame: true };

  const world = await isolatedWorld(driver, ownFrame, ACT_WORLD);
  const objectId = await objectOf(driver, world, hit.backendNodeId).catch(nullIfRefused);
  if (objectId === null) return null;
  const call = await elementCaller(driver, ownFrame, element.backendNodeId);
  const text = await call(OBSTACLE_AT_PLACE, { objectId });
  return typeof text === 'string' ? { words: wordsFor(text), isFrame: false } : null;
}
