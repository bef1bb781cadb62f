import type { PageParts } from './page-parts';

/**
 * Creates a value once for the page's parts. If the value is a promise that rejects, the next call creates it again.
 */
export function builtOverParts<Value>(build: (parts: PageParts) => Value): (parts: PageParts) => Value {
  let built: { value: Value; over: PageParts } | null = null;
  return (parts) => {
    if (built?.over === parts) return built.value;
    const mine = { value: build(parts), over: parts };
    built = mine;
    if (mine.value instanceof Promise)
      mine.value.catch(() => {
        if (built === mine) built = null;
      });
    return mine.value;
  };
}
