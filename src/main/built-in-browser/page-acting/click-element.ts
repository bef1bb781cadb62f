import { systemTimers } from '@velmora/core/time/timers';
import { withinTime } from '@velmora/core/time/within-time';
import type { Point } from '../../desktop-shell/desktop-shell';
import {
  ACT_WORLD,
  callOn,
  type DescribedElement,
  elementFrom,
  isolatedWorld,
} from '../tab-page/page-elements';
import { type ActAnswer, type ActingPage, isDownloadLink, pointAt, STALE_REF } from './acting-page';
import { type ClickObstacle, clickObstacle, watchClick } from './click-obstacle';
import { mustBeEnabled } from './field-value';
import { described } from './picked-element';
import { OWN_PART } from './own-part';

/**
 * Many forms send themselves a moment after a changed field is left, which happens at the press. If the click came first, the
 * form would replace what the click sends. A press as long as a person's would reach the next page of a quick website.
 * It passes by the page's clock, or a busy page would get both halves of the click at once.
 */
const PRESS = 'new Promise((resolve) => void scheduler.postTask(resolve, { delay: 20 }))';
/** The page does not answer if the press has opened another document. */
const MOST_PRESS_MS = 1_000;

const FIRST_LABEL = 'function () { return this.labels?.[0] ?? null; }';
/** The middle of a label may be a link, as in "I accept the terms of use". */
const WORDS_OF_LABEL = `function () { return this.labels?.[0] ? (${OWN_PART}).call(this.labels[0]) : null; }`;
const SCROLL_TO_MIDDLE = `function () {
  const element = this instanceof Element ? this : this.parentElement;
  element.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' });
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
  const press = async () =>
    driver.send('Runtime.evaluate', {
      expression: PRESS,
      contextId: await isolatedWorld(driver, driver.mainFrameId, ACT_WORLD),
      awaitPromise: true,
    });
  const click = async (clickCount: number) => {
    try {
      await mouse({ type: 'mousePressed', button: 'left', clickCount });
      await withinTime(press, MOST_PRESS_MS, systemTimers).catch(() => {});
    } finally {
      await mouse({ type: 'mouseReleased', button: 'left', clickCount });
    }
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

/** Moves the mouse to a place where a click reaches the element. Returns null if the page has removed the element. */
async function aimAt(page: ActingPage, ref: string, element: DescribedElement): Promise<Aim | null> {
  const { driver } = page;
  const find = (part: string) => elementFrom(driver, ref, element.backendNodeId, part);
  const ownPart = (await find(OWN_PART)) ?? element;
  // The middle of an entry or a tab may take no click, or be the sign that removes it.
  const isEntry = /^(tab$|option|treeitem|menuitem)/.test(element.attributes.get('role') ?? '');
  const [first, second] = isEntry ? [ownPart, element] : [element, ownPart];
  let aim: Aim | null = null;
  const parts = [first, await find(FIRST_LABEL), first, second, await find(WORDS_OF_LABEL)];
  for (const [at, part] of parts.entries()) {
    // A bar that stays at the window's edge may cover the element, or a narrow list may cut it off.
    if (at === 2) await callOn(driver, ref, first.backendNodeId, SCROLL_TO_MIDDLE);
    aim = (part && (await moveTo(page, ref, element, part))) ?? aim;
    if (!aim?.obstacle) break;
  }
  return aim;
}

async function moveTo(
  page: ActingPage,
  ref: string,
  element: DescribedElement,
  part: DescribedElement,
): Promise<Aim | null> {
  const { driver } = page;
  const place = await pointAt(page, part, driver.frameOf(ref), true);
  if (!place) return null;
  // Hovering may show something that covers the element.
  await driver.send('Input.dispatchMouseEvent', { type: 'mouseMoved', ...place });
  return { place, obstacle: await clickObstacle(driver, element, driver.frameOf(ref), place) };
}
