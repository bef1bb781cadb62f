import { spawnSync } from 'node:child_process';
import { basename } from 'node:path';

/** Signs a file with the command that is set for it. That may hold a password, so no message quotes it. */
export function signFile(file, command) {
  const { status } = spawnSync(`${command} "${file}"`, { shell: true, stdio: 'inherit' });
  if (status !== 0) throw new Error(`${basename(file)} could not be signed.`);
}
