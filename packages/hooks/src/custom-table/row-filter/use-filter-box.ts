import { useEffect, useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createFilterBox, type FilterBoxKind, type FilterBoxProps, type FilterBoxState } from './filter-box';

/** The box of one filter control. What waits as the control leaves the page is still handed on. */
export function useFilterBox<Words>(
  kind: FilterBoxKind<Words>,
  props: FilterBoxProps,
): FilterBoxState<Words> {
  const [box] = useState(() => createFilterBox(kind, props));
  useLayoutEffect(() => box.getState().follow(props));
  useEffect(() => box.getState().flush, [box]);
  return useStore(box);
}
