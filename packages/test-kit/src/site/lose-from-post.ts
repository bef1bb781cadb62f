import type { PracticeSite } from '../../../../practice-site/src/practice-site';

/**
 * From the next POST on, no response arrives any more. So the site does what it is asked for, and the program cannot look
 * whether it was done. Returns a function that ends this.
 */
export function loseFromPost(site: Pick<PracticeSite, 'disturb'>): () => void {
  let isLost = false;
  return site.disturb({ loseResponse: true, picks: (method) => (isLost ||= method === 'POST') });
}
