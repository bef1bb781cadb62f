import { nullIfRefused } from '../chrome/cdp-connection';
import { evaluateIn } from '../tab-page/page-elements';
import type { PageDriver } from '../tab-page/page-driver';
import { framesOf, readListed, reachableFrames } from '../tab-page/page-frames';
import { cutPageText, MOST_PAGE_CHARACTERS } from './cut-page-text';
import { pageMask } from './mask-secrets';

/**
 * `innerText` leaves out what web components draw themselves, so their texts follow that of the document.
 *
 * The text is shortened in the page, so that a huge text is never transferred. One character more than the limit
 * shows that it was shortened.
 */
const SHOWN_TEXT = `(() => {
  const texts = [document.body?.innerText];
  const range = new Range();
  const roots = [document];
  for (const root of roots)
    for (const { shadowRoot } of root.querySelectorAll('*')) {
      if (!shadowRoot) continue;
      roots.push(shadowRoot);
      for (const node of shadowRoot.childNodes) {
        range.selectNode(node);
        if (range.getClientRects().length > 0) texts.push(node.innerText ?? node.data);
      }
    }
  return texts.filter((text) => text?.trim()).join('\\n').slice(0, ${MOST_PAGE_CHARACTERS + 1});
})()`;

/** The text that a person sees on the page and in its frames of the same website. */
export async function pageText(driver: PageDriver): Promise<string> {
  const frames = await framesOf(driver);
  const [main, ...others] = (await reachableFrames(driver, frames)).keys();
  const texts = [await textOfFrame(driver, main!)];
  for (const frameId of others) {
    const read = () => textOfFrame(driver, frameId);
    texts.push((await readListed(driver, frames.byId.get(frameId)!, read).catch(nullIfRefused)) ?? '');
  }
  const mask = await pageMask(driver);
  return cutPageText(mask(texts.filter((text) => text.trim() !== '').join('\n\n')));
}

async function textOfFrame(driver: PageDriver, frameId: string): Promise<string> {
  const text = await evaluateIn(driver, frameId, 'velmora-read', SHOWN_TEXT);
  return typeof text === 'string' ? text : '';
}
