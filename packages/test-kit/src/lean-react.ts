/**
 * For the browser's developer tools, React's development build notes which line made each element, and how long each
 * component took. No test reads that, and it took a quarter of a page's time. All warnings stay.
 *
 * React looks for these two when it loads, so this module is loaded before it.
 */
Object.assign(console, { createTask: undefined, timeStamp: undefined });

const react = await import('react');
const internals: object = Reflect.get(
  react,
  '__CLIENT_INTERNALS_DO_NOT_USE_OR_WARN_USERS_THEY_CANNOT_UPGRADE',
);
// React records the line of only the first 10,000 elements in a second. This makes it believe that they were reached.
Object.defineProperty(internals, 'recentlyCreatedOwnerStacks', { get: () => 10_000, set() {} });

export {};
