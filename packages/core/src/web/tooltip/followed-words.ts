/** Calls `changed` for each observed element whose text has changed. */
export function followWords(changed: (element: Element) => void) {
  const followed = new WeakSet<Element>();
  const watch = new MutationObserver((changes) => {
    const touched = new Set<Element>();
    for (const { target } of changes) {
      for (let node: Node | null = target; node; node = node.parentNode) {
        if (node instanceof Element && followed.has(node)) {
          touched.add(node);
          break;
        }
      }
    }
    touched.forEach(changed);
  });

  return {
    /** Begins to observe the text of an element. */
    follow(element: Element): void {
      if (followed.has(element)) return;
      followed.add(element);
      watch.observe(element, { subtree: true, childList: true, characterData: true });
    },
    // A MutationObserver cannot stop observing a single element, so its changes are ignored instead.
    unfollow: (element: Element) => void followed.delete(element),
    stop: () => watch.disconnect(),
  };
}
