import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const CHROMIUM_NAMES = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome'];

/** On Debian, the command is a script that runs many small programs before it starts this one. */
const BEHIND_A_SCRIPT = { '/usr/bin/chromium': '/usr/lib/chromium/chromium' };

/** The installed Chromium: `VELMORA_CHROMIUM` when set, else the first one on the path. */
export function chromiumPath() {
  const found = CHROMIUM_NAMES.map(onPath).find(Boolean);
  const behind = BEHIND_A_SCRIPT[found];
  return process.env.VELMORA_CHROMIUM ?? (behind && existsSync(behind) ? behind : found);
}

/** Debian has the same Chromium without windows in a package of its own. */
const WITHOUT_WINDOWS = '/usr/lib/chromium/chromium-headless-shell';

/** The Chromium for tests that need pages, but not the program. Without windows, it takes a fifth less processor time. */
export const pageChromiumPath = () =>
  process.env.VELMORA_CHROMIUM ?? (existsSync(WITHOUT_WINDOWS) ? WITHOUT_WINDOWS : chromiumPath());

/** @param {string} name */
export const onPath = (name) =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .map((folder) => join(folder, name))
    .find((path) => existsSync(path));
