import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import { useLayoutEffect, useState } from 'react';

/** How much room an element has inside, now and after each change. 0 by 0 while it is not on the page. */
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
