import { spawn } from 'node:child_process';
import { chmodSync, lchownSync, lstatSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { type InstalledChrome, profilesFolderIn } from '../../built-in-browser/separate-chrome';
import { isRoot, NOBODY, profileFolderOf } from './profile-folder';

export interface AgentChromiumSettings {
  readonly chromium: string;
  readonly userDataFolder: string;
  readonly hasScreen: boolean;
  readonly moreSwitches?: readonly string[];
}

/** The stand-in's Chromium in the place of Google Chrome, as the Built-in Browser of development and tests. */
export function chromiumForTheAgent(settings: AgentChromiumSettings): InstalledChrome {
  const { chromium, userDataFolder, hasScreen, moreSwitches = [] } = settings;
  const profilesFolder = agentProfilesFolderOf(userDataFolder);
  const ownSwitches = [
    ...(hasScreen ? [] : ['--headless=new', '--screen-info={1440x900}', '--window-size=1280,800']),
    '--password-store=basic',
    '--disable-component-update',
    '--disable-dev-shm-usage',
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
        // Downloads then land inside the profile, and not among the developer's own.
        env: { ...process.env, HOME: folder },
        ...(isRoot() && { uid: NOBODY, gid: NOBODY }),
      });
    },
  };
}

/** A root user runs Chromium as nobody to keep its sandbox, and nobody cannot enter root's own folders. */
export const agentProfilesFolderOf = (userDataFolder: string) =>
  isRoot() ? `${profileFolderOf(userDataFolder)}-chrome-profiles` : profilesFolderIn(userDataFolder);

const PROFILE_SWITCH = '--user-data-dir=';

function giveToNobody(profilesFolder: string, folder: string): void {
  mkdirSync(join(folder, 'Default'), { recursive: true });
  // Anybody may have put a folder or a link of this name among the temporary files.
  const there = lstatSync(profilesFolder);
  if (!there.isDirectory() || there.uid !== 0) throw new Error(`${profilesFolder} belongs to somebody else.`);
  chmodSync(profilesFolder, 0o711);

  for (const path of ['Default/Bookmarks', 'Default/Preferences', 'Default', '']) {
    const inside = join(folder, path);
    if (lstatSync(inside, { throwIfNoEntry: false })?.uid === 0) lchownSync(inside, NOBODY, NOBODY);
  }
}
