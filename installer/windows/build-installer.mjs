import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

/*
 * node installer/windows/build-installer.mjs PROGRAM_FOLDER FEED_FOLDER
 *
 * Makes the installer of an unpacked Windows program, and the update feed that names it: what the site serves under
 * /download/desktop/windows. Needs makensis.
 *
 *   VELMORA_SITE          the site's address, as in the build of the program
 *   VELMORA_SIGN_COMMAND  signs the file that is named after it
 *   VELMORA_SIGNER        the name on the certificate; the program then takes no update of another signer
 */
const [programFolder, feedFolder] = process.argv.slice(2);
const { VELMORA_SITE: site, VELMORA_SIGN_COMMAND: signCommand, VELMORA_SIGNER: signer } = process.env;
if (!programFolder || !feedFolder || !site) {
  console.error(
    'Usage: VELMORA_SITE=https://… node installer/windows/build-installer.mjs PROGRAM_FOLDER FEED_FOLDER',
  );
  process.exit(1);
}
if (signCommand && !signer) {
  console.error(
    'VELMORA_SIGN_COMMAND needs VELMORA_SIGNER: without it the program would take an update of any signer.',
  );
  process.exit(1);
}

const root = join(dirname(fileURLToPath(import.meta.url)), '..', '..');
const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
const name = `Velmora-${version}.exe`;
const installer = resolve(feedFolder, name);

// The self-updater reads these in the installed program. JSON is YAML too.
const updaterSettings = {
  provider: 'generic',
  url: `${site}/download/desktop/windows`,
  updaterCacheDirName: 'velmora-updater',
  ...(signer && { publisherName: [signer] }),
};
mkdirSync(join(programFolder, 'resources'), { recursive: true });
writeFileSync(join(programFolder, 'resources', 'app-update.yml'), JSON.stringify(updaterSettings));

mkdirSync(feedFolder, { recursive: true });
const defines = {
  VERSION: version,
  PROGRAM_FOLDER: resolve(programFolder),
  OUTPUT: installer,
  ICON: join(root, 'packages/core/src/brand/program-icon.ico'),
  ...(signCommand && { SIGN_COMMAND: signCommand }),
};
const settings = Object.entries(defines).map(([key, value]) => `-D${key}=${value}`);
execFileSync('makensis', ['-V2', ...settings, join(root, 'installer/windows/velmora.nsi')], {
  stdio: 'inherit',
});

const sha512 = createHash('sha512').update(readFileSync(installer)).digest('base64');
const feed = {
  version,
  files: [{ url: name, sha512, size: statSync(installer).size }],
  path: name,
  sha512,
  releaseDate: new Date().toISOString(),
};
writeFileSync(join(feedFolder, 'latest.yml'), JSON.stringify(feed, null, 2));
console.log(installer);
