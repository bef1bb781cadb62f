import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { ROOT } from '../scripts/run.mjs';

/** The first two are made by the build, and name every library in the program's scripts. */
const TEXTS = [
  'dist/pages/licenses.md',
  'dist/main/licenses.md',
  'installer/notices/mit.txt',
  'node_modules/tailwindcss/LICENSE',
  'packages/core/src/icon-drawings-licence.txt',
  // The HEIC decoder is under the LGPL, which refers to this text.
  'installer/notices/gpl-3.0.txt',
];

/** The licences of all that the program holds beside Electron, which brings its own. */
export const licences = () => TEXTS.map((path) => readFileSync(join(ROOT, path), 'utf8')).join('\n---\n\n');
