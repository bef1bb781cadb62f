import { fittingChips } from '@velmora/core/form/chips-fit';
import { useLayoutEffect, useRef, useState, type RefObject } from 'react';

/**
 * Measures how many chips fit into one line. Null if all do. `isCut` tells whether only one line is shown now; if not,
 * nothing is measured. The element with the number of hidden chips must have `data-more`.
 */
export function useFittingChips(
  chips: readonly unknown[],
  isCut: boolean,
): { lineRef: RefObject<HTMLDivElement | null>; fitting: number | null } {
  const lineRef = useRef<HTMLDivElement>(null);
  const [fitting, setFitting] = useState<number | null>(null);

  // This runs again for each new number, because the element with that number is only measured when it is rendered, and
  // gets wider with it.
  useLayoutEffect(() => {
    const line = lineRef.current;
    if (!line || !isCut) return;
    let width = -1;
    const measure = () => {
      // The observer also reports the initial size.
      if (line.clientWidth === width) return;
      width = line.clientWidth;
      const count = measuredCount(line);
      setFitting(count < chips.length ? count : null);
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(line);
    return () => observer.disconnect();
  }, [isCut, chips, fitting]);

  return { lineRef, fitting };
}

function measuredCount(line: HTMLElement): number {
  const { paddingLeft, paddingRight, columnGap } = getComputedStyle(line);
  const widthOf = (element: Element) => element.getBoundingClientRect().width;
  const mark = line.querySelector(':scope > [data-more]');
  return fittingChips({
    chips: [...line.children].filter((child) => child !== mark).map(widthOf),
    line: line.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight),
    mark: mark ? widthOf(mark) : 0,
    gap: Number.parseFloat(columnGap) || 0,
  });
}
