import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome'];

/** The installed Chromium: `VELMORA_CHROMIUM` when set, else the first one on the path. */
export function chromiumPath(env: NodeJS.ProcessEnv = process.env): string | undefined {
  if (env.VELMORA_CHROMIUM) return env.VELMORA_CHROMIUM;
  const folders = (env.PATH ?? '').split(delimiter).filter(Boolean);
  for (const name of NAMES) {
    const found = folders.map((folder) => join(folder, name)).find((path) => existsSync(path));
    if (found) return found;
  }
  return undefined;
}
