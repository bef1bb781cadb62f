import { idsOf, removeDescription } from './described-by';

/** For each page: the hidden element that holds a reason's words, one for all who have that reason. */
const HOLDERS = new WeakMap<Document, Map<string, HTMLElement>>();

let lastReason = 0;

/** The id of the page's holder of these words, made when there is none. */
export function holderOf(page: Document, words: string): string {
  const holders = holdersOf(page);
  const held = holders.get(words);
  if (held?.isConnected) return held.id;
  const holder = page.createElement('span');
  holder.hidden = true;
  holder.id = `tooltip-box-reason-${++lastReason}`;
  holder.textContent = words;
  page.body.append(holder);
  holders.set(words, holder);
  return holder.id;
}

/** Removes the holders that no element of the page names any more. */
export function dropUnnamedHolders(page: Document): void {
  for (const [words, holder] of holdersOf(page)) {
    if (page.querySelector(`[aria-describedby~="${holder.id}"]`)) continue;
    holder.remove();
    holdersOf(page).delete(words);
  }
}

/** Takes every reason but `keptId` off the control; answers whether there was one. */
export function removeReasons(page: Document, control: Element, keptId?: string): boolean {
  const ids = new Set(idsOf(control, 'aria-describedby'));
  const reasons = [...holdersOf(page).values()].filter(({ id }) => id !== keptId && ids.has(id));
  for (const { id } of reasons) removeDescription(control, id);
  return reasons.length > 0;
}

function holdersOf(page: Document): Map<string, HTMLElement> {
  let holders = HOLDERS.get(page);
  if (!holders) HOLDERS.set(page, (holders = new Map()));
  return holders;
}
