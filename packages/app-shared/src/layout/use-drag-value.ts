import { createDragValue, type DragValue, type DragValueOptions } from '@velmora/core/web/pointer/drag-value';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';

/**
 * Changes a value by dragging, with the options of the last render. The component that calls this is rendered at each
 * move. If that is slow, call `createDragValue` instead and let only the readers of its store render.
 */
export function useDragValue<Value>(options: DragValueOptions<Value>): {
  dragging: Value | null;
  start: DragValue<Value>['start'];
} {
  const latest = useLatest(options);
  const [drag] = useState(() =>
    createDragValue<Value>({
      from: () => latest.read().from(),
      move: (from, offset) => latest.read().move(from, offset),
      commit: (value) => latest.read().commit(value),
    }),
  );
  useEffect(() => drag.dispose, [drag]);
  return { dragging: useStore(drag.store, (state) => state.dragging), start: drag.start };
}
