import { fittingChips } from '@velmora/core/form/chips-fit';
import { useLayoutEffect, useState } from 'react';

/** Measures how many chips a cut line holds; null until then. The mark of those left out carries `data-more`. */
export function useFittingChips(
  chips: readonly unknown[],
  isCut: boolean,
): { setLine: (line: HTMLElement | null) => void; fitting: number | null } {
  const [line, setLine] = useState<HTMLElement | null>(null);
  const [fitting, setFitting] = useState<number | null>(null);

  // Again with each new count: the mark is measured once it is drawn, and grows with its number.
  useLayoutEffect(() => {
    if (!line || !isCut) return;
    const measure = () => setFitting(measuredCount(line));
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(line);
    return () => observer.disconnect();
  }, [line, isCut, chips, fitting]);

  return { setLine, fitting };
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
