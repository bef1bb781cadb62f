import { useEffect, useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createFilterBox, type FilterBoxKind, type FilterBoxProps, type FilterBoxState } from './filter-box';

/** The state of a filter's input. If the input is unmounted during the pause, its text is still reported. */
export function useFilterBox<Words>(
  kind: FilterBoxKind<Words>,
  props: FilterBoxProps,
): FilterBoxState<Words> {
  const [box] = useState(() => createFilterBox(kind, props));
  useLayoutEffect(() => box.getState().follow(props));
  useEffect(() => box.getState().flush, [box]);
  return useStore(box);
}
