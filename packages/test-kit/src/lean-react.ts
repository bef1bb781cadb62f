/**
 * React's development build records which line created each element, and how long each component took, for the
 * browser's developer tools. No test needs that, and it took a quarter of a page's time. This turns it off. React's
 * warnings stay.
 *
 * React looks for these two functions when it loads, so this module must be loaded before it.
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
