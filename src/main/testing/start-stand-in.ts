import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { agentProfilesFolderOf } from '../desktop-shell/chromium/chromium-for-the-agent';
import { profileFolderOf } from '../desktop-shell/chromium/profile-folder';
import { createStandIn, type StandIn, type StandInSettings } from '../desktop-shell/chromium/stand-in';

export interface TestedStandIn extends StandIn {
  readonly userDataFolder: string;
  /** Settles with the exit code when the program has ended. */
  readonly ended: Promise<number>;
  /** Ends the program, even if something prevents it from quitting, and deletes its files. */
  remove(): Promise<void>;
}

/** Creates a stand-in without a screen or access to other computers. It has a new data folder unless one is given. */
export async function makeStandIn(
  settings: Pick<StandInSettings, 'chromium' | 'pageScript'> & Partial<StandInSettings>,
): Promise<TestedStandIn> {
  const userDataFolder = settings.userDataFolder ?? (await mkdtemp(join(tmpdir(), 'velmora-test-')));
  let exit = (_code: number) => {};
  const ended = new Promise<number>((resolve) => {
    exit = resolve;
  });
  const standIn = createStandIn({
    system: 'linux',
    packaged: false,
    version: '0.0.0',
    userDataFolder,
    downloadsFolder: join(userDataFolder, 'Downloads'),
    screen: { width: 1600, height: 1000 },
    answeredBy: 'test',
    offline: true,
    exit,
    say: () => undefined,
    ...settings,
  });
  return {
    ...standIn,
    userDataFolder,
    ended,
    async remove() {
      await standIn.controls.end();
      await rm(profileFolderOf(userDataFolder), { recursive: true, force: true });
      await rm(agentProfilesFolderOf(userDataFolder), { recursive: true, force: true, maxRetries: 8 });
      await rm(userDataFolder, { recursive: true, force: true });
    },
  };
}
