/** Calls `tell` with a function that prevents the default action, and returns whether it was called. */
export function isPrevented(tell: (prevent: () => void) => void): boolean {
  let prevented = false;
  tell(() => {
    prevented = true;
  });
  return prevented;
}
