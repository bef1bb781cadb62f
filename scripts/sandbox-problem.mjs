import { readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';

/** Each of these keeps ordinary programs from making a sandbox of their own. Ubuntu sets the first one since 24.04. */
const FORBIDDING = {
  '/proc/sys/kernel/apparmor_restrict_unprivileged_userns': '1',
  '/proc/sys/kernel/unprivileged_userns_clone': '0',
  '/proc/sys/user/max_user_namespaces': '0',
};

/**
 * Words that tell a person why the Electron in this folder would abort at its start, and what to do, or null. Where
 * Linux lets it make no sandbox, it needs the help of a program that belongs to root.
 */
export function sandboxProblem(electronFolder, readSetting = readKernelSetting) {
  const isForbidden = Object.entries(FORBIDDING).some(([path, value]) => readSetting(path) === value);
  const helper = join(electronFolder, 'chrome-sandbox');
  if (!isForbidden || belongsToRoot(helper)) return null;
  return `This Linux lets Electron make no sandbox by itself, so it would not start. Once, run:
  sudo chown root:root "${helper}"
  sudo chmod 4755 "${helper}"`;
}

function belongsToRoot(helper) {
  const { uid, mode } = statSync(helper, { throwIfNoEntry: false }) ?? {};
  return uid === 0 && (mode & 0o7777) === 0o4755;
}

/** Undefined for a setting that this kernel does not have. */
function readKernelSetting(path) {
  try {
    return readFileSync(path, 'utf8').trim();
  } catch {
    return undefined;
  }
}
