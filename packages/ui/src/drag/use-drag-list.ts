import { createDragList, type DragListStore } from '@velmora/core/drag/drag-list';
import { dragSteps, type DragAxis, type DragOptions, type DragSteps } from '@velmora/core/drag/drag-steps';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useLayoutEffect, useRef, useState, type DragEvent } from 'react';
import { atDragEnd } from './at-drag-end';

/** The drag handlers of the rows of a sortable list. */
export interface DragList extends Omit<DragSteps, 'start' | 'over'> {
  store: DragListStore;
  start: (event: DragEvent, index: number) => void;
  /** `axis` is needed if the neighbours of the row are in another direction than the list. */
  over: (event: DragEvent, index: number, axis?: DragAxis) => void;
}

export function bindDragList(store: DragListStore, options: () => DragOptions): DragList {
  const steps = dragSteps(store, options);
  return {
    ...steps,
    store,
    start(event, index) {
      steps.start(event, index);
      atDragEnd(event, steps.end);
    },
    over(event, index, axis) {
      const row = event.currentTarget;
      steps.over(event, index, () => row.getBoundingClientRect(), axis);
    },
  };
}

/**
 * Returns the drag handlers of one list. They never change, but always use the newest options. `keys` identify the
 * rows, so that a drag keeps its row while the list changes, and ends if the row is removed.
 */
export function useDragList(options: DragOptions, keys: readonly string[]): DragList {
  const latest = useLatest(options);
  const [list] = useState(() => bindDragList(createDragList(), latest.read));
  const drawn = useRef(keys);
  useLayoutEffect(() => {
    const before = drawn.current;
    drawn.current = keys;
    list.store.follow((place) => keys.indexOf(before[place]!));
  });
  return list;
}
