export type NearnessWatch = ReturnType<typeof createNearnessWatch>;

/**
 * Tells which elements are within `pixels` above or below the view. `content-visibility: auto` has such a margin too,
 * but not inside a scrolling element, where it lays out an element only once it is in view.
 */
export function createNearnessWatch(pixels: number) {
  const margin = `${pixels}px 0px`;
  const listeners = new Map<Element, (isNear: boolean) => void>();
  const observer = new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) listeners.get(target)?.(isIntersecting);
    },
    { rootMargin: margin, scrollMargin: margin },
  );

  return {
    watch(element: Element, onChange: (isNear: boolean) => void): () => void {
      listeners.set(element, onChange);
      observer.observe(element);
      return () => {
        listeners.delete(element);
        observer.unobserve(element);
      };
    },
  };
}
