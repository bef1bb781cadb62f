import { createContext, use, useEffect, useRef, type RefObject } from 'react';

export type FarCards = ReturnType<typeof createFarCards>;

/**
 * Marks the cards that are far out of sight, which the stylesheet hides. Otherwise the browser would handle all their
 * parts at each frame of a pan or a drag. They keep their size and their dots.
 */
export function createFarCards() {
  let observer: IntersectionObserver | null = null;
  const mark = (entries: readonly IntersectionObserverEntry[]) => {
    for (const { target, isIntersecting } of entries) target.toggleAttribute('data-far', !isIntersecting);
  };
  return {
    watch(card: Element): () => void {
      // Cards up to half a canvas outside the view are shown, so that a quick pan does not come upon hidden ones.
      observer ??= new IntersectionObserver(mark, { root: card.closest('.react-flow'), rootMargin: '50%' });
      observer.observe(card);
      return () => observer?.unobserve(card);
    },
  };
}

export const FarCardsContext = createContext<FarCards | null>(null);

/**
 * The ref is for an element directly inside React Flow's own element of the card, which is the one that gets hidden.
 */
export function useHiddenWhenFar(): RefObject<HTMLDivElement | null> {
  const farCards = use(FarCardsContext);
  const ref = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const card = ref.current?.parentElement;
    return card ? farCards?.watch(card) : undefined;
  }, [farCards]);
  return ref;
}
