/// <reference types="vite/client" />
// @ts-expect-error The library has no types for its parts.
import startSqlite from '@journeyapps/wa-sqlite/dist/wa-sqlite.mjs?as-it-is';
import sqliteAddress from '@journeyapps/wa-sqlite/dist/wa-sqlite.wasm?url';

type Started = (instance: WebAssembly.Instance, sqlite: WebAssembly.Module) => void;

/**
 * SQLite's compiled code. Nearly every test opens a database, so it is compiled only once for each page. Chromium also
 * continues to optimize it while it is used.
 */
const compiled = WebAssembly.compileStreaming(fetch(sqliteAddress));

/**
 * Starts SQLite for a database in the page's own memory. It takes the place of the library's function, which fetches
 * and compiles SQLite each time: `vitest.config.ts` puts it there.
 */
export default (): Promise<unknown> =>
  startSqlite({
    instantiateWasm(imports: WebAssembly.Imports, started: Started) {
      void compiled.then(async (sqlite) => started(await WebAssembly.instantiate(sqlite, imports), sqlite));
    },
  });
