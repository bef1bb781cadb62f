/**
 * Brings a mark to `wanted` at a site that can only be asked to flip it. `flip` returns what the mark is afterwards: the
 * browser may repeat a request by itself, and another window may have flipped the mark too.
 */
export async function flipTo(wanted: boolean, flip: () => Promise<boolean>): Promise<void> {
  if ((await flip()) !== wanted) await flip();
}
