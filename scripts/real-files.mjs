const PROMISES = '\0original-fs/promises';

/**
 * Under Electron, `node:fs` takes a file `*.asar` for a folder, so that a program can read its own archive. To the person
 * whose file it is, it is a file. So what the main process imports as `node:fs` becomes `original-fs`, Node's own
 * functions without that change.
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
