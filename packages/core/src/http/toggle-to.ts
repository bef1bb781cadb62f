/**
 * Sets a value to `wanted` if the site can only toggle it. `flip` returns the new value. If that is not the wanted one,
 * it is toggled again, because the browser may have sent the request twice, or another window may have toggled the
 * value.
 */
export async function toggleTo(wanted: boolean, flip: () => Promise<boolean>): Promise<void> {
  if ((await flip()) !== wanted) await flip();
}
