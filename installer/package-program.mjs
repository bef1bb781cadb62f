import { chmodSync, cpSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { packager } from '@electron/packager';
import { PROGRAMS_FOR_PEOPLE } from '../scripts/programs.mjs';
import { ROOT } from '../scripts/run.mjs';
import { setFuses } from './fuses.mjs';
import { licences } from './licences.mjs';
import { icnsOf } from './macos/icns.mjs';
import { signFile } from './windows/sign-file.mjs';

const NAME = 'Velmora';

/** `electron` is the program in Electron's own archive. */
const SYSTEMS = {
  windows: { platform: 'win32', archs: ['x64'], electron: 'electron.exe' },
  macos: { platform: 'darwin', archs: ['x64', 'arm64'], electron: 'Electron.app' },
  linux: { platform: 'linux', archs: ['x64'], electron: 'electron' },
};

const fromRoot = (path) => readFileSync(join(ROOT, path));
const { version, main, devDependencies } = JSON.parse(fromRoot('package.json'));

/**
 * Packages the build in the folder `builtIn` with Electron, as people receive it. Returns the folders that it made in
 * `outFolder`, one for each kind of processor.
 */
export async function packageProgram({ system, site, builtIn, outFolder, electronZips, signing }) {
  const { platform, archs, electron } = SYSTEMS[system];
  const isMac = system === 'macos';
  const work = join(outFolder, 'work');
  rmSync(work, { recursive: true, force: true });
  try {
    const folders = await packager({
      dir: gatherProgram(join(work, 'app'), builtIn),
      // The licence of the HEIC decoder lets people replace it with their own build, so it lies beside the archive.
      asar: { unpack: 'heic-to-*.js' },
      prune: false,
      extraResource: gatherResources(join(work, 'resources'), {
        system,
        site,
        builtIn,
        signer: signing.signer,
      }),

      out: outFolder,
      tmpdir: work,
      overwrite: true,
      quiet: true,

      platform,
      arch: archs,
      electronVersion: devDependencies.electron,
      electronZipDir: electronZips,
      download: { checksums: JSON.parse(fromRoot('node_modules/electron/checksums.json')) },
      afterExtract: [
        ({ buildPath, arch }) => {
          if (isMac) keepNotices(buildPath);
          return setFuses(join(buildPath, electron), { arch, isSignedLater: Boolean(signing.macIdentity) });
        },
      ],

      name: NAME,
      icon: isMac
        ? write(join(work, 'icon.icns'), icnsOf(fromRoot('packages/core/src/brand/program-icon.png')))
        : join(ROOT, 'packages/core/src/brand/program-icon.ico'),
      appCopyright: NAME,
      appBundleId: 'app.velmora.desktop',
      win32metadata: { CompanyName: NAME },
      usageDescription: { Microphone: 'Velmora 用麥克風把你說的話轉成文字。' },

      // By default, the packager reports a failed signing as a success.
      osxSign: signing.macIdentity && { identity: signing.macIdentity, continueOnError: false },
      osxNotarize: signing.macNotaryProfile && { keychainProfile: signing.macNotaryProfile },
    });
    // Windows cannot make the links inside a Mac program. The packager then leaves it out without an error.
    if (folders.length < archs.length) throw new Error(`This computer cannot package for ${system}.`);
    // The packager made them as temporary folders, which only their owner may open.
    for (const folder of folders) chmodSync(folder, 0o755);
    if (system === 'windows' && signing.command) {
      signFile(join(folders[0], `${NAME}.exe`), signing.command);
    }
    return folders;
  } finally {
    rmSync(work, { recursive: true, force: true });
  }
}

/** The program's own files alone: no sources, no packages, and nothing that only serves development. */
function gatherProgram(folder, builtIn) {
  cpSync(join(builtIn, 'dist/pages'), join(folder, 'dist/pages'), { recursive: true });
  rmSync(join(folder, 'dist/pages/licenses.md'));
  for (const name of PROGRAMS_FOR_PEOPLE) {
    cpSync(join(builtIn, `dist/main/${name}.cjs`), join(folder, `dist/main/${name}.cjs`));
  }
  const manifest = { name: 'velmora', productName: NAME, version, main };
  write(join(folder, 'package.json'), JSON.stringify(manifest));
  return folder;
}

/** What lies beside the program's archive, in its folder of resources. */
function gatherResources(folder, { system, site, builtIn, signer }) {
  const resources = [write(join(folder, 'licenses.md'), licences(builtIn))];
  if (system !== 'linux') {
    const updaterSettings = {
      provider: 'generic',
      url: `${site}/download/desktop/${system}`,
      updaterCacheDirName: 'velmora-updater',
      // The program then refuses updates that somebody else has signed.
      ...(system === 'windows' && signer && { publisherName: [signer] }),
    };
    // JSON is YAML too.
    resources.push(write(join(folder, 'app-update.yml'), JSON.stringify(updaterSettings)));
  }
  return resources;
}

/** Copies Electron's notices into its Mac program, because people do not receive the files beside it. */
function keepNotices(electronFolder) {
  for (const name of ['LICENSE', 'LICENSES.chromium.html']) {
    cpSync(join(electronFolder, name), join(electronFolder, 'Electron.app/Contents/Resources', name));
  }
}

function write(path, content) {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, content);
  return path;
}
