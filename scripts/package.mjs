import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { installPackages } from './install.mjs';
import { giveUp, ROOT, run } from './run.mjs';

/** `npm run package -- windows`: the program as people are given it, in the folder `release`. */
const SYSTEMS = ['windows', 'macos', 'linux'];
const OUT = join(ROOT, 'release');

const [system] = process.argv.slice(2);
const site = siteOf(process.env.VELMORA_SITE);
const electronZips = process.env.VELMORA_ELECTRON_ZIPS;
const signing = {
  command: process.env.VELMORA_SIGN_COMMAND,
  signer: process.env.VELMORA_SIGNER,
  macIdentity: process.env.VELMORA_MAC_IDENTITY,
  macNotaryProfile: process.env.VELMORA_MAC_NOTARY,
};
const { version } = JSON.parse(readFileSync(join(ROOT, 'package.json'), 'utf8'));

if (!SYSTEMS.includes(system)) giveUp(`Name a system: npm run package -- ${SYSTEMS.join(' | ')}`);
if (!site)
  giveUp(
    'Set VELMORA_SITE to the address of the site that the program belongs to, such as https://your.site.',
  );
if (signing.command && !signing.signer) {
  giveUp(
    'VELMORA_SIGN_COMMAND needs VELMORA_SIGNER: without it the program would take an update of any signer.',
  );
}
// A program whose Client Build is 0 never updates.
if (!/^\d+\.\d+\.[1-9]\d*$/.test(version)) {
  giveUp(`The version ends in the Client Build, a number that only ever grows. ${version} has none.`);
}
// Packaging sets Electron's fuses, which are switches inside its program file. That breaks the file's signature, and a
// Mac with Apple's processor starts nothing without one.
if (system === 'macos' && process.platform !== 'darwin') {
  giveUp('A program for macOS can only be packaged on a Mac, which has to sign it.');
}
if (system === 'windows' && spawnSync('makensis', ['-VERSION']).error) {
  giveUp('The installer for Windows is made by makensis. Please install it: on Debian, apt install nsis.');
}

await installPackages();
console.log('Building…');
// The build fixes the site's address in the program, so it is made anew, and in a folder that no other build touches.
const builtIn = join(OUT, 'build');
const build = await run(process.execPath, ['scripts/build.mjs', builtIn], { quiet: true });
if (build.code !== 0) giveUp(build.output);

console.log('Packaging…');
// What the site serves under /download/desktop. It is deleted first, so that nobody uploads an old version after a
// failed run.
const feedFolder = join(OUT, 'download/desktop', system);
await rm(feedFolder, { recursive: true, force: true });
const { packageProgram } = await import('../installer/package-program.mjs');
const folders = await packageProgram({ system, site, builtIn, outFolder: OUT, electronZips, signing });
await rm(builtIn, { recursive: true });

if (system === 'windows') {
  const { buildWindowsInstaller } = await import('../installer/windows/build-installer.mjs');
  buildWindowsInstaller({ programFolder: folders[0], feedFolder, version, signCommand: signing.command });
}
if (system === 'macos') {
  const { buildMacArchives } = await import('../installer/macos/build-archives.mjs');
  buildMacArchives({ programFolders: folders, feedFolder, version });
}
console.log([...folders, ...(system === 'linux' ? [] : [feedFolder])].join('\n'));

/** The origin of the address. Undefined if programs could not update from there: see `start-desktop-updates.ts`. */
function siteOf(address) {
  if (!address || !URL.canParse(address)) return undefined;
  const { protocol, hostname, origin } = new URL(address);
  return protocol === 'https:' || hostname === '127.0.0.1' || hostname === 'localhost' ? origin : undefined;
}
