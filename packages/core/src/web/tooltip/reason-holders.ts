import { idsOf, removeDescription } from './described-by';

/** For each page, the hidden elements with the descriptions. Controls with the same text share one. */
const HOLDERS = new WeakMap<Document, Map<string, HTMLElement>>();

let lastReason = 0;

/** The id of the hidden element with this text. It is created if there is none. */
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

/** Removes the hidden elements to which no control refers any more. */
export function removeUnusedHolders(page: Document): void {
  for (const [words, holder] of holdersOf(page)) {
    if (page.querySelector(`[aria-describedby~="${holder.id}"]`)) continue;
    holder.remove();
    holdersOf(page).delete(words);
  }
}

/** Removes all of these descriptions from the control, except for `keptId`. Returns whether there were any. */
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
