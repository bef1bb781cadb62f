import { createContext, use, useEffect, useRef, type RefObject } from 'react';

export type FarCards = ReturnType<typeof createFarCards>;

/**
 * Marks the cards that are far outside of the view, so that the stylesheet hides them. Otherwise the browser would
 * process all their elements at each frame of a drag. They keep their size, inputs and outputs.
 */
export function createFarCards() {
  let observer: IntersectionObserver | null = null;
  const mark = (entries: readonly IntersectionObserverEntry[]) => {
    for (const { target, isIntersecting } of entries) target.toggleAttribute('data-far', !isIntersecting);
  };
  return {
    watch(card: Element): () => void {
      // The margin is half a canvas, so that fast scrolling does not reach hidden cards.
      observer ??= new IntersectionObserver(mark, { root: card.closest('.react-flow'), rootMargin: '50%' });
      observer.observe(card);
      return () => observer?.unobserve(card);
    },
  };
}

export const FarCardsContext = createContext<FarCards | null>(null);

/** The ref must be on a direct child of React Flow's own element of the card, because that element is hidden. */
export function useHiddenWhenFar(): RefObject<HTMLDivElement | null> {
  const farCards = use(FarCardsContext);
  const ref = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const card = ref.current?.parentElement;
    return card ? farCards?.watch(card) : undefined;
  }, [farCards]);
  return ref;
}
