import { gzipSync } from 'node:zlib';
import type { Figure } from './kit/figure';
import { entryScript, kilobytesOf, WORKSPACE_LIMIT_KB, workspaceScripts } from './kit/script-size';

/** Measures the scripts that a page loads before it shows its first screen, in kilobytes. */
export default function benchFirstLoad(): Figure[] {
  const entry = entryScript();
  const workspace = workspaceScripts();
  const whole: Figure = {
    name: 'the script of the workspace',
    value: kilobytesOf(workspace),
    unit: 'kB',
    most: WORKSPACE_LIMIT_KB,
  };
  return [
    whole,
    { name: 'the script of the workspace, gzipped', value: kilobytesOf(workspace, gzipSync), unit: 'kB' },
    { name: 'the script of the Login Screen', value: kilobytesOf([entry]), unit: 'kB', against: whole },
  ];
}
