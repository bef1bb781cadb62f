import type { Point } from '../../desktop-shell/desktop-shell';
import { type ActAnswer, type ActingPage, isDownloadLink, pointAt, STALE_REF } from './acting-page';
import { type ClickObstacle, clickObstacle, watchClick } from './click-obstacle';
import { mustBeEnabled } from './field-value';
import { callOn, described, type DescribedElement, elementFrom } from './page-elements';

const SCROLL_TO_MIDDLE = `function () { this.scrollIntoView({ block: 'center', behavior: 'instant' }); }`;
/** A narrow menu may only show the icons of its entries, and hide their texts. */
const LABEL_OR_WHOLE = `function () {
  return this.labels?.[0] ?? (this.querySelector('[role=treeitem], [role=menuitem]') ? null : this);
}`;
/**
 * The middle of an entry of a tree or menu may be one of the entries that it holds, or an indent that takes no click. So
 * this finds the entry's own text, and takes that of an icon or a button, which may delete the entry, only if there is
 * no other.
 */
const TEXT_OF_ENTRY = `function () {
  const entries = '[role=treeitem], [role=menuitem]';
  const firstText = (root, ends) => root && document.createTreeWalker(root, NodeFilter.SHOW_TEXT, ({ data, parentElement: parent }) =>
    /[\\p{L}\\p{N}]/u.test(data) && parent?.offsetWidth > 1 && (parent.closest(ends) ?? this) === this
      ? NodeFilter.FILTER_ACCEPT : NodeFilter.FILTER_SKIP).nextNode();
  const text = firstText(this, entries + ', i, button, [role=button], [aria-hidden=true]')
    ?? firstText(this, entries) ?? firstText(this.shadowRoot, entries);
  // Unlike the text, its own element ends where a long name is cut off.
  return text?.parentElement.childElementCount === 0 ? text.parentElement : text;
}`;

export async function clickElement(page: ActingPage, ref: string, double = false): Promise<ActAnswer> {
  const { driver } = page;
  const element = await described(driver, ref);
  const aim = element && (await aimAt(page, ref, element));
  if (!aim) return STALE_REF;
  await mustBeEnabled(driver, ref, element);
  if (aim.obstacle) throw new Error(aim.obstacle.words);

  if (isDownloadLink(element)) page.downloadExpected();
  const mouse = (event: object) => driver.send('Input.dispatchMouseEvent', { ...event, ...aim.place });
  const click = async (clickCount: number) => {
    await mouse({ type: 'mousePressed', button: 'left', clickCount });
    await mouse({ type: 'mouseReleased', button: 'left', clickCount });
  };
  const mustHaveArrived = await watchClick(driver, element, driver.frameOf(ref));
  await click(1);
  if (double) {
    await mustHaveArrived();
    // The first click may have changed the page, and the second must not reach a frame that now lies there.
    const obstacle = await clickObstacle(driver, element, driver.frameOf(ref), aim.place);
    if (obstacle?.isFrame) throw new Error(obstacle.words);
    await click(2);
  }
  return { ok: true, confirm: mustHaveArrived };
}

interface Aim {
  readonly place: Point;
  readonly obstacle: ClickObstacle | null;
}

/**
 * Moves the mouse to a place where a click reaches the element. Many pages hide a check box and draw their own in its
 * label, so this then aims at the label, as a person does. Returns null if the page has removed the element.
 */
async function aimAt(page: ActingPage, ref: string, element: DescribedElement): Promise<Aim | null> {
  const isEntry = /^(tree|menu)item$/.test(element.attributes.get('role') ?? '');
  const text = isEntry && (await elementFrom(page.driver, ref, element.backendNodeId, TEXT_OF_ENTRY));
  const aim = await moveTo(page, ref, element, text || element);
  if (!aim?.obstacle) return aim;
  const other = await elementFrom(page.driver, ref, element.backendNodeId, LABEL_OR_WHOLE);
  const atOther = other && (await moveTo(page, ref, element, other));
  if (atOther && !atOther.obstacle) return atOther;
  // After scrolling, a bar that stays at the window's edge may cover the element.
  await callOn(page.driver, ref, element.backendNodeId, SCROLL_TO_MIDDLE);
  return (await moveTo(page, ref, element, text || element)) ?? aim;
}

async function moveTo(
  page: ActingPage,
  ref: string,
  element: DescribedElement,
  shown = element,
): Promise<Aim | null> {
  const { driver } = page;
  const place = await pointAt(page, shown, driver.frameOf(ref), true);
  if (!place) return null;
  // Hovering may show something that covers the element.
  await driver.send('Input.dispatchMouseEvent', { type: 'mouseMoved', ...place });
  return { place, obstacle: await clickObstacle(driver, element, driver.frameOf(ref), place) };
}
