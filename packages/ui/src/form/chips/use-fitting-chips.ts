import { fittingChips } from '@velmora/core/form/chips-fit';
import { useLayoutEffect, useRef, useState, type RefObject } from 'react';

/** Measures how many chips a cut line holds; null while it holds them all. The mark of those left out carries `data-more`. */
export function useFittingChips(
  chips: readonly unknown[],
  isCut: boolean,
): { lineRef: RefObject<HTMLDivElement | null>; fitting: number | null } {
  const lineRef = useRef<HTMLDivElement>(null);
  const [fitting, setFitting] = useState<number | null>(null);

  // Again with each new count: the mark is measured once it is drawn, and grows with its number.
  useLayoutEffect(() => {
    const line = lineRef.current;
    if (!line || !isCut) return;
    let width = -1;
    const measure = () => {
      // The observer reports a first time although nothing has changed.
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
