import type { ShownList } from '@velmora/hooks/custom-data/rows-list/shown-list';
import { useCallback, type RefCallback } from 'react';

/** Returns the ref for the scrolling element of a page's rows. When another list is shown, it scrolls to the top. */
export const useListTop = ({ onOther }: ShownList): RefCallback<HTMLElement> =>
  useCallback((box) => (box ? onOther(() => (box.scrollTop = 0)) : undefined), [onOther]);
