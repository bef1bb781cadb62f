import { spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { systemTimers } from '@velmora/core/time/timers';
import type { ShellProgram } from '../desktop-shell/desktop-shell';
import { type ChromeProcess, createChromeProcess, type SpawnChrome } from './chrome/chrome-process';
import { createChromeFinder, type FindChrome } from './chrome/find-chrome';
import { type ChromeProfile, createChromeProfile } from './profile/chrome-profile';
import { deleteFormerBrowserData } from './profile/former-browser-data';

/** The installed Chrome that the agent controls. It is started when it is first needed. */
export interface SeparateChrome {
  readonly findChrome: FindChrome;
  readonly chromeProcess: ChromeProcess;
  readonly chromeProfile: ChromeProfile;
}

/** Says which browser is started, how, and where its profiles are. */
export interface InstalledChrome {
  readonly findChrome: FindChrome;
  readonly spawn: SpawnChrome;
  readonly profilesFolder: string;
}

export interface SeparateChromeParts {
  readonly program: Pick<ShellProgram, 'platform' | 'userDataFolder' | 'onQuitAsked' | 'quit'>;
  readonly siteAddress: string;
  /** Google Chrome, unless development or a test names another. */
  readonly installed?: InstalledChrome;
}

export function startSeparateChrome(parts: SeparateChromeParts): SeparateChrome {
  const { program, siteAddress, installed = googleChrome(program) } = parts;
  const { findChrome } = installed;
  const chromeProcess = createChromeProcess({ findChrome, spawn: installed.spawn, timers: systemTimers });
  const chromeProfile = createChromeProfile({
    root: installed.profilesFolder,
    closeChrome: chromeProcess.close,
    siteAddress,
    now: systemTimers.now,
    newGuid: randomUUID,
  });

  void deleteFormerBrowserData(program.userDataFolder);
  program.onQuitAsked((prevent) => {
    const clearing = chromeProfile.clearing();
    if (!chromeProcess.isRunning() && !clearing) return;
    prevent();
    void Promise.allSettled([chromeProcess.close(), clearing]).then(() => program.quit());
  });
  return { findChrome, chromeProcess, chromeProfile };
}

export const profilesFolderIn = (userDataFolder: string) => join(userDataFolder, 'chrome-profiles');

function googleChrome({ platform, userDataFolder }: SeparateChromeParts['program']): InstalledChrome {
  return {
    findChrome: createChromeFinder({ platform, env: process.env, exists: existsSync }),
    spawn,
    profilesFolder: profilesFolderIn(userDataFolder),
  };
}
