import { type ActAnswer, ACTED, type ActingPage, pointAt, STALE_REF } from './acting-page';
import { mustBeEnabled } from './field-value';
import { described } from './page-elements';

export async function clickElement(page: ActingPage, ref: string, double = false): Promise<ActAnswer> {
  const element = await described(page.driver, ref);
  const centre = element && (await pointAt(page, element, true));
  if (centre) await mustBeEnabled(page.driver, ref, element);
  // If the tab went to another document while the cursor was drawn, the click would land in that one.
  if (!centre || page.driver.nodeOf(ref) === undefined) return STALE_REF;

  const mouse = (event: object) => page.driver.send('Input.dispatchMouseEvent', { ...event, ...centre });
  await mouse({ type: 'mouseMoved' });
  for (const clickCount of double ? [1, 2] : [1]) {
    await mouse({ type: 'mousePressed', button: 'left', clickCount });
    await mouse({ type: 'mouseReleased', button: 'left', clickCount });
  }
  return ACTED;
}
