import { existsSync } from 'node:fs';
import { onPath } from './chromium-path.mjs';

/** One line that tells a person which of the settings in `docs/README.md` cannot be used, or null. */
export function settingProblem(settings = process.env) {
  for (const name of ['VELMORA_SITE', 'VELMORA_GITHUB']) {
    const address = settings[name];
    if (address && !(/^https?:/i.test(address) && URL.canParse(address))) {
      return `${name} must be a whole address, such as https://your.site. It is now: ${address}`;
    }
  }
  const { VELMORA_CHROMIUM: chromium, VELMORA_ELECTRON_ZIPS: zips } = settings;
  if (chromium && !existsSync(chromium) && !onPath(chromium)) {
    return `VELMORA_CHROMIUM names a program that is not there: ${chromium}`;
  }
  if (zips && !existsSync(zips)) return `VELMORA_ELECTRON_ZIPS names a folder that is not there: ${zips}`;
  return null;
}
