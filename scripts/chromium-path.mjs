import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const CHROMIUM_NAMES = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome'];

/** The installed Chromium: `VELMORA_CHROMIUM` when set, else the first one on the path. */
export const chromiumPath = () => process.env.VELMORA_CHROMIUM ?? CHROMIUM_NAMES.map(onPath).find(Boolean);

export const SHELL_NAME = 'chromium-headless-shell';

/** For pages that nobody sees: Chromium's shell without windows draws them alike, with a sixth less work. */
export const windowlessChromiumPath = () =>
  process.env.VELMORA_CHROMIUM ?? onPath(SHELL_NAME) ?? chromiumPath();

/** @param {string} name */
export const onPath = (name) =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .map((folder) => join(folder, name))
    .find((path) => existsSync(path));
