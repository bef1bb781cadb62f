import type { PageServices } from './create-page-services';

/**
 * For objects that exist longer than a visit to an app, such as its chat store: they are created at their first use,
 * once for each page.
 */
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
