// Copies drawings of lucide-static into the program's icon set:
//   node scripts/copy-icons.mjs trash=trash-2 bell
// Each word is the name in our set, with the drawing's own name behind "=" where that differs.
// The 圖像編輯器 has a set of its own, which loads with it: put --image-editor before the words.
import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('..', import.meta.url));
const isForImageEditor = process.argv[2] === '--image-editor';
const words = process.argv.slice(isForImageEditor ? 3 : 2);
const file = isForImageEditor
  ? `${root}packages/app-media-editor/src/image-editor/parts/editor-icon-drawings.ts`
  : `${root}packages/core/src/look/icon-drawings.ts`;
const source = readFileSync(file, 'utf8');
const [head, table] = source.split(/(?<=ICON_DRAWINGS = \{)/);

const drawings = new Map(
  [...table.matchAll(/^ {2}'?([\w-]+)'?:\s*'([^']*)'/gm)].map(([, name, drawing]) => [name, drawing]),
);
for (const word of words) {
  const [name, original = name] = word.split('=');
  const svg = readFileSync(`${root}node_modules/lucide-static/icons/${original}.svg`, 'utf8');
  drawings.set(
    name,
    /<svg[^>]*>(.*)<\/svg>/s
      .exec(svg)[1]
      .replace(/\s*\n\s*/g, '')
      .replaceAll(' />', '/>'),
  );
}

const NUMBER = String.raw`-?(?:\d+\.?\d*|\.\d+)`;
const RELATIVE_START = new RegExp(`^m(${NUMBER}[ ,]?${NUMBER})[ ,]?(?=([^a-z]?))`);

/** The set that every window loads first is written as shortly as it can be: `shapesOf` in `icons.ts` reads it. */
const shortened = (drawing) => {
  const joined = withJoinedPaths(drawing.replaceAll(CIRCLE, circlePath));
  return isForImageEditor ? joined : (/^<path d="([^"]*)"\/>$/.exec(joined)?.[1] ?? joined);
};

const CIRCLE = /<circle cx="([\d.]+)" cy="([\d.]+)" r="([\d.]+)"\/>/g;
function circlePath(_, x, y, radius) {
  const half = `a${radius} ${radius} 0 1 0`;
  return `<path d="M${x - radius} ${y}${half} ${2 * radius} 0${half}-${2 * radius} 0"/>`;
}

/** Joins neighbouring paths into one. */
const withJoinedPaths = (drawing) =>
  drawing.replaceAll(/<path d="[^"]*"\/>(?:<path d="[^"]*"\/>)+/g, (paths) => {
    const [first, ...others] = [...paths.matchAll(/d="([^"]*)"/g)].map(([, path]) => path);
    // After another path, a relative start would count from the end of that path.
    const joined = others.map((path) =>
      path.replace(RELATIVE_START, (_, start, next) => `M${start}${next && 'l'}`),
    );
    return `<path d="${first}${joined.join('')}"/>`;
  });

const lines = [...drawings]
  .sort(([a], [b]) => (a < b ? -1 : 1))
  .map(([name, drawing]) => `  '${name}': '${shortened(drawing)}',\n`);
writeFileSync(file, `${head}\n${lines.join('')}};\n`);
execFileSync(`${root}node_modules/.bin/oxfmt`, [file]);
