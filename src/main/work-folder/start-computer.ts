import { randomUUID } from 'node:crypto';
import { hostname } from 'node:os';
import { join } from 'node:path';
import type { ShellProgram } from '../desktop-shell/desktop-shell';
import { createSiteClock, type SiteClock } from '../signed-requests/site-clock';
import { createSiteKey, type SiteKey } from '../signed-requests/site-key';
import { type BackgroundCommands, createBackgroundCommands } from './commands/background-commands';
import { type ComputerIdentity, createComputerIdentity } from './computer/computer-identity';
import { createPickedFolders, type PickedFolders } from './picking/picked-folders';
import { createProgramHost, type ProgramHost } from './programs/program-host';
import { carriedOutKinds } from './runner/folder-kinds';
import { createWslDistributions, type WslDistributions } from './wsl/wsl-distributions';
import { type WslRunner, wslRunnerOf } from './wsl/wsl-runner';

/** The parts of the Computer that exist from the program's start until it quits. */
export interface ComputerParts {
  readonly host: ProgramHost;
  readonly pickedFolders: PickedFolders;
  readonly wslDistributions: WslDistributions;
  wslRunner(distribution: string): WslRunner;
  readonly computer: ComputerIdentity;
  readonly siteKey: SiteKey;
  readonly siteClock: SiteClock;
  readonly backgroundCommands: BackgroundCommands;
}

export interface StartComputerOptions {
  readonly program: Pick<ShellProgram, 'userDataFolder' | 'fetch' | 'onLastMoment' | 'onEnded' | 'quit'>;
  readonly siteAddress: string;
  /** Returns Google Chrome's path, or null if it is not installed. */
  findChrome(): string | null;
  browserKinds(): readonly string[];
  readonly host?: ProgramHost;
}

/** Creates the parts, without reading files or starting programs yet. */
export function startComputer(options: StartComputerOptions): ComputerParts {
  const { program, siteAddress, findChrome, browserKinds, host = createProgramHost() } = options;
  const wslDistributions = createWslDistributions({ host });
  const backgroundCommands = createBackgroundCommands(host);

  let hasWaited = false;
  program.onLastMoment((prevent) => {
    backgroundCommands.stopAll(null);
    if (host.stopsUnderWay.size === 0 || hasWaited) return;
    hasWaited = true;
    // On Windows and in WSL, a stop is a separate program, which would be ended together with this one before it had
    // any effect. So the quit waits for it.
    prevent();
    void Promise.all(host.stopsUnderWay).then(() => program.quit());
  });
  // Needed if the program ends without `onLastMoment`, for example by Ctrl+C in a developer's terminal.
  program.onEnded(() => backgroundCommands.stopAll(null));

  return {
    host,
    pickedFolders: createPickedFolders({ filePath: join(program.userDataFolder, 'picked-folders.json') }),
    wslDistributions,
    wslRunner: (distribution) => wslRunnerOf({ host }, distribution),
    computer: createComputerIdentity({
      filePath: join(program.userDataFolder, 'computer-key.txt'),
      hostName: hostname,
      randomKey: randomUUID,
      kinds: carriedOutKinds,
      browserKinds,
      hasBrowser: async () => findChrome() !== null,
      distributions: wslDistributions.list,
    }),
    siteKey: createSiteKey({ fetch: program.fetch, siteAddress }),
    siteClock: createSiteClock({ fetch: program.fetch, siteAddress }),
    backgroundCommands,
  };
}
