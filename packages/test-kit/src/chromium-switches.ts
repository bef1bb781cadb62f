/**
 * Chromium optimizes WebAssembly in the background after each start.
 * A page of a test is gone before SQLite runs faster for it, so the tests go without: it saves a fifth of their work.
 */
export const NO_WASM_OPTIMIZER = '--js-flags=--liftoff-only';
