/**
 * Exports nothing, which still makes this file a module.
 */
export {};
