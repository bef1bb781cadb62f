import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import { useLayoutEffect, useState } from 'react';

/** Returns the inner size of an element, and follows its changes. It is 0 by 0 while the element is not mounted. */
export function useInnerSize(element: HTMLElement | null): Size {
  const [size, setSize] = useState<Size>({ width: 0, height: 0 });
  useLayoutEffect(() => {
    if (!element) return;
    const measure = () => {
      const { clientWidth: width, clientHeight: height } = element;
      setSize((was) => (was.width === width && was.height === height ? was : { width, height }));
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [element]);
  return size;
}
