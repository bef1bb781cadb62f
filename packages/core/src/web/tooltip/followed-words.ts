export interface FollowedWords {
  follow(element: Element): void;
  unfollow(element: Element): void;
  stop(): void;
}

/** Calls `changed` for each followed element whose own words a batch of changes altered. */
export function followWords(changed: (element: Element) => void): FollowedWords {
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
    follow(element) {
      if (followed.has(element)) return;
      followed.add(element);
      watch.observe(element, { subtree: true, childList: true, characterData: true });
    },
    // An observer cannot let go of one element alone: it stays watched and is passed over.
    unfollow: (element) => void followed.delete(element),
    stop: () => watch.disconnect(),
  };
}
