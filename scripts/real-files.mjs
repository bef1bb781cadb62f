const PROMISES = '\0original-fs/promises';

/**
 * Under Electron, `node:fs` treats a file `*.asar` as a folder, so that a program can read its own archive. But a
 * person's own `*.asar` is an ordinary file. So what the main process imports as `node:fs` becomes `original-fs`,
 * Node's own functions without that change.
 */
export const realFiles = {
  name: 'real-files',
  enforce: 'pre',
  resolveId(id) {
    if (id === 'node:fs' || id === 'original-fs') return { id: 'original-fs', external: true };
    return id === 'node:fs/promises' ? PROMISES : null;
  },
  load: (id) => (id === PROMISES ? `module.exports = require('original-fs').promises;` : null),
};
