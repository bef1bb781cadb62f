import { useState, type RefCallback } from 'react';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** Returns the width of an element as a store, so that few components are rendered when it changes. */
export function useBoxWidth(): [RefCallback<HTMLElement>, StoreApi<{ width: number }>] {
  const [width] = useState(() => createStore(() => ({ width: 0 })));
  const [watch] = useState(() => (box: HTMLElement | null) => {
    if (!box) return;
    const measure = () => {
      if (width.getState().width !== box.clientWidth) width.setState({ width: box.clientWidth });
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(box);
    return () => observer.disconnect();
  });
  return [watch, width];
}
