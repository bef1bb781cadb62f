import type { Timers } from '@velmora/core/time/timers';
import type { ReadyUpdate } from '../../shared/ready-update';
import type { MacProgram } from '../desktop-shell/desktop-shell';
import { type DesktopUpdate, NO_UPDATES } from './desktop-updates';
import { macUpdateInstallation } from './mac-update-installation';
import type { SelfUpdater } from './self-updater';
import type { UpdateInstallation } from './update-installation';
import { type WindowsInstallationParts, windowsUpdateInstallation } from './windows-update-installation';

export interface UpdateParts {
  /** Loads the self-updater. Only called if the program can replace itself. */
  updater(): Promise<SelfUpdater>;
  readonly siteAddress: string;
  /** A program with build number 0 never updates itself. */
  readonly buildNumber: number;
  readonly platform: string;
  readonly packaged: boolean;
  readonly windows: WindowsInstallationParts;
  readonly mac: MacProgram | undefined;
  /** Called for each update that is ready. */
  onReady(update: ReadyUpdate): void;
  /** Called when the update that was ready can no longer be installed by a restart. */
  onWithdrawn(): void;
  closeWindowsThen(step: () => void): void;
  openAWindow(): void;
  readonly timers: Pick<Timers, 'every'>;
}

interface UpdateFeed {
  readonly folder: string;
  canReplaceItself(parts: UpdateParts): boolean;
  installation(updater: SelfUpdater, parts: UpdateParts): UpdateInstallation;
}

const DESKTOP_UPDATE_EVERY_MS = 4 * 60 * 60_000;

/** The systems on which the program can replace itself. */
const UPDATE_FEED_OF: Readonly<Record<string, UpdateFeed>> = {
  win32: {
    folder: 'windows',
    canReplaceItself: () => true,
    installation: (updater, { windows }) => windowsUpdateInstallation(updater, windows),
  },
  darwin: {
    folder: 'macos',
    canReplaceItself: ({ mac }) => mac?.isInApplicationsFolder() ?? false,
    installation: (updater, { mac }) => macUpdateInstallation(updater, mac!),
  },
};

/** Looks for newer builds now and regularly, and prepares each one. */
export async function startDesktopUpdates(parts: UpdateParts): Promise<DesktopUpdate> {
  const { siteAddress, buildNumber, platform, packaged, onReady, closeWindowsThen, timers } = parts;
  const feed = UPDATE_FEED_OF[platform];
  if (!packaged || buildNumber === 0 || !feed?.canReplaceItself(parts)) return NO_UPDATES;
  if (!isSafeFeed(siteAddress)) {
    console.warn("Updates are off, because the site's address is not secure.");
    return NO_UPDATES;
  }

  const updater = await parts.updater();
  const installation = feed.installation(updater, parts);
  let ready: ReadyUpdate | null = null;
  let isRestarting = false;

  const withdraw = () => {
    if (!ready) return;
    ready = null;
    parts.onWithdrawn();
  };
  /** The self-updater empties its folder when it begins a newer download, even if that download then fails. */
  const stillReady = () => {
    if (installation.forgetIfGone()) withdraw();
    return ready;
  };
  const restart = async () => {
    isRestarting = true;
    const hasBegun = await installation.restart().catch((error: unknown) => {
      console.warn('The restart into the Desktop Update failed.', error);
      return false;
    });
    isRestarting = false;
    if (!hasBegun) parts.openAWindow();
  };

  updater.configure({
    feedAddress: `${siteAddress}/download/desktop/${feed.folder}`,
    installsOnQuit: installation.installsOnQuitByItself,
  });
  updater.onDownloaded((download) => {
    // The new download replaces the previous build, which can then no longer be installed by a restart.
    if (download.version !== ready?.version) withdraw();
    installation.whenDownloaded(download, (update) => {
      ready = update;
      onReady(update);
    });
  });
  updater.onError((error) => {
    console.warn('The Desktop Update failed.', error);
    stillReady();
  });

  const check = async () => {
    try {
      return { found: await updater.check() };
    } catch (error) {
      console.warn('The check for a Desktop Update failed.', error);
      return null;
    }
  };
  void check();
  const stop = timers.every(DESKTOP_UPDATE_EVERY_MS, () => void check());

  return {
    canCheck: true,
    async checkNow() {
      const update = stillReady();
      if (update) return { kind: 'ready', update };
      const checked = await check();
      if (!checked) return { kind: 'failed' };
      if (!checked.found) return { kind: 'latest' };
      return {
        kind: 'downloading',
        version: checked.found.version,
        way: installation.wayWhileDownloading(),
      };
    },
    readyUpdate: stillReady,
    restartNow() {
      if (stillReady()) closeWindowsThen(() => void restart());
    },
    isRestarting: () => isRestarting,
    stop,
  };
}

/** On an unencrypted connection, an attacker could offer their own build. */
function isSafeFeed(siteAddress: string): boolean {
  const { protocol, hostname } = new URL(siteAddress);
  return protocol === 'https:' || hostname === '127.0.0.1' || hostname === 'localhost';
}
