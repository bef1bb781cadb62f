/*
 * Starts the program on Electron. The shell is made first, because whether it is packaged is
 * passed on to choose the site address and the GitHub base.
 */
import { join } from 'node:path';
import { createElectronShell } from './desktop-shell/electron/electron-shell';
import { gitHubBaseOf, siteAddressOf } from './site-address';
import { startProgram } from './start-program';
import { createElectronSelfUpdater } from './updates/electron-self-updater';

const shell = createElectronShell({ bridgeScripts: import.meta.dirname });

void startProgram(shell, {
  siteAddress: siteAddressOf(shell.program.packaged),
  gitHubBase: gitHubBaseOf(shell.program.packaged),
  pageFolder: join(import.meta.dirname, '../pages'),
  selfUpdater: createElectronSelfUpdater,
});
