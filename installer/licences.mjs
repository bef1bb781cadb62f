import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { ROOT } from '../scripts/run.mjs';

/** The build makes these, and they name every library in the program's scripts. */
const BUILT_TEXTS = ['dist/pages/licenses.md', 'dist/main/licenses.md'];
const TEXTS = [
  'installer/notices/mit.txt',
  'node_modules/tailwindcss/LICENSE',
  'packages/core/src/look/icon-drawings-licence.txt',
  // The HEIC decoder is under the LGPL, which refers to this text.
  'installer/notices/gpl-3.0.txt',
];

/** The licences of all that the program holds beside Electron, which brings its own. */
export const licences = (builtIn) =>
  [...BUILT_TEXTS.map((path) => join(builtIn, path)), ...TEXTS.map((path) => join(ROOT, path))]
    .map((path) => readFileSync(path, 'utf8'))
    .join('\n---\n\n');
