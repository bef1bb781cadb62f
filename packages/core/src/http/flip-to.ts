import { isDoneAfterAll } from './is-done-after-all';

/**
 * Brings a mark to `wanted` at a site that can only be asked to flip it. The browser may repeat a request by itself, and
 * another window may have flipped the mark, so the response is held against what the person wants. If the response is
 * lost, `isWanted` looks.
 */
export async function flipTo(
  wanted: boolean,
  flip: () => Promise<boolean>,
  isWanted: () => Promise<boolean>,
): Promise<void> {
  try {
    if ((await flip()) !== wanted) await flip();
  } catch (error) {
    if (!(await isDoneAfterAll(error, isWanted))) throw error;
  }
}
