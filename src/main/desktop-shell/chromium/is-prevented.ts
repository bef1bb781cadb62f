/** Runs `tell` with a way to stop what happens, and answers whether anybody took it. */
export function isPrevented(tell: (prevent: () => void) => void): boolean {
  let prevented = false;
  tell(() => {
    prevented = true;
  });
  return prevented;
}
