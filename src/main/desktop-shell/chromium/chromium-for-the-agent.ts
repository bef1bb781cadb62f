import { spawn } from 'node:child_process';
import { chmodSync, lchownSync, lstatSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { type InstalledChrome, profilesFolderIn } from '../../built-in-browser/separate-chrome';
import { NEEDLESS_FEATURES } from './browser';
import { isRoot, NOBODY, profileFolderOf } from './profile-folder';

export interface AgentChromiumSettings {
  readonly chromium: string;
  readonly userDataFolder: string;
  readonly hasScreen: boolean;
  readonly moreSwitches?: readonly string[];
}

/** Uses the stand-in's Chromium instead of Google Chrome for the Built-in Browser in development and tests. */
export function chromiumForTheAgent(settings: AgentChromiumSettings): InstalledChrome {
  const { chromium, userDataFolder, hasScreen, moreSwitches = [] } = settings;
  const profilesFolder = agentProfilesFolderOf(userDataFolder);
  const ownSwitches = [
    ...(hasScreen ? [] : ['--headless=new', '--screen-info={1440x900}', '--window-size=1280,800']),
    '--password-store=basic',
    '--disable-component-update',
    '--disable-dev-shm-usage',
    `--disable-features=${NEEDLESS_FEATURES.join()}`,
    ...moreSwitches,
  ];

  return {
    findChrome: () => chromium,
    profilesFolder,
    spawn(program, switches, options) {
      const folder = switches.find((word) => word.startsWith(PROFILE_SWITCH))!.slice(PROFILE_SWITCH.length);
      if (isRoot()) giveToNobody(profilesFolder, folder);
      return spawn(program, [...switches, ...ownSwitches], {
        ...options,
        cwd: '/',
        // Downloads are then saved inside the profile, and not among the developer's own.
        env: { ...process.env, HOME: folder },
        ...(isRoot() && { uid: NOBODY, gid: NOBODY }),
      });
    },
  };
}

/**
 * If the developer is root, Chromium runs as the user "nobody" to keep its sandbox, and that user cannot open root's
 * folders.
 */
export const agentProfilesFolderOf = (userDataFolder: string) =>
  isRoot() ? `${profileFolderOf(userDataFolder)}-chrome-profiles` : profilesFolderIn(userDataFolder);

const PROFILE_SWITCH = '--user-data-dir=';

function giveToNobody(profilesFolder: string, folder: string): void {
  mkdirSync(join(folder, 'Default'), { recursive: true });
  // Another user may have created a folder or a link of this name among the temporary files.
  const there = lstatSync(profilesFolder);
  if (!there.isDirectory() || there.uid !== 0) throw new Error(`${profilesFolder} belongs to somebody else.`);
  chmodSync(profilesFolder, 0o711);

  for (const path of ['Default/Bookmarks', 'Default/Preferences', 'Default', '']) {
    const inside = join(folder, path);
    if (lstatSync(inside, { throwIfNoEntry: false })?.uid === 0) lchownSync(inside, NOBODY, NOBODY);
  }
}
