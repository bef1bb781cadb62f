import { gzipSync } from 'node:zlib';
import type { Figure } from './kit/figure';
import { entryScript, kilobytesOf, scriptOf } from './kit/script-size';

/** What a page loads before its first screen stands, in kilobytes of script. */
export default function benchFirstLoad(): Figure[] {
  const entry = entryScript();
  const workspace = scriptOf('signed-in-handlers');
  const whole: Figure = {
    name: 'the script of the workspace',
    value: kilobytesOf([entry, workspace]),
    unit: 'kB',
    most: 520,
  };
  return [
    whole,
    { name: 'the same, gzipped', value: kilobytesOf([entry, workspace], gzipSync), unit: 'kB' },
    { name: 'the script of the Login Screen', value: kilobytesOf([entry]), unit: 'kB', against: whole },
  ];
}
