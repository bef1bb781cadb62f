/**
 * Exports nothing; the empty export only makes TypeScript see a module.
 */
export {};
