import type { ShownList } from '@velmora/hooks/custom-data/rows-list/shown-list';
import { useCallback, type RefCallback } from 'react';

/** For the box in which a page's rows are scrolled: each other list is seen from its first row. */
export const useListTop = ({ onOther }: ShownList): RefCallback<HTMLElement> =>
  useCallback((box) => (box ? onOther(() => (box.scrollTop = 0)) : undefined), [onOther]);
