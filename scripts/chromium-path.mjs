import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const CHROMIUM_NAMES = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome'];
/** The command and Debian's package of a Chromium without windows. */
export const WINDOWLESS_CHROMIUM = 'chromium-headless-shell';

/** On Debian, a command is a script that runs other programs before or around this one. */
const BEHIND_A_SCRIPT = {
  '/usr/bin/chromium': '/usr/lib/chromium/chromium',
  '/usr/bin/chromium-headless-shell': '/usr/lib/chromium/chromium-headless-shell',
};

/** The installed Chromium: `VELMORA_CHROMIUM` when set, else the first one on the path. */
export const chromiumPath = () => process.env.VELMORA_CHROMIUM ?? firstInstalled(CHROMIUM_NAMES);

/** A Chromium that only draws pages. Without its own windows, it starts in a third of the time. */
export const windowlessChromiumPath = () =>
  process.env.VELMORA_CHROMIUM ?? firstInstalled([WINDOWLESS_CHROMIUM, ...CHROMIUM_NAMES]);

function firstInstalled(names) {
  const found = names.map(onPath).find(Boolean);
  const behind = BEHIND_A_SCRIPT[found];
  return behind && existsSync(behind) ? behind : found;
}

/** @param {string} name */
export const onPath = (name) =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .map((folder) => join(folder, name))
    .find((path) => existsSync(path));
