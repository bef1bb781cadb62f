import type { PageServices } from './page-services';

/** For what outlives a visit of an app, such as its chat store: built on first use, once for each page. */
export function oncePerPage<Value extends object>(
  build: (page: PageServices) => Value,
): (page: PageServices) => Value {
  const built = new WeakMap<PageServices, Value>();
  return (page) => {
    const value = built.get(page) ?? build(page);
    built.set(page, value);
    return value;
  };
}
