import { existsSync, readFileSync } from 'node:fs';
import { createHash } from 'node:crypto';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { chromiumPath, onPath, pageChromiumPath } from './chromium-path.mjs';
import { nodeVersionProblem } from './node-version.mjs';
import { oneAtATime } from './one-at-a-time.mjs';
import { giveUp, npmCommand, ROOT, run } from './run.mjs';
import { settingProblem } from './setting-problem.mjs';

/** Installs the packages of the lock file, unless just these are there already. */
export async function installPackages() {
  const problem = nodeVersionProblem() ?? settingProblem();
  if (problem) giveUp(problem);
  const lock = createHash('sha256')
    .update(readFileSync(join(ROOT, 'package-lock.json')))
    .digest('hex');
  const mark = join(ROOT, 'node_modules', '.installed-lock');
  const isInstalled = () => existsSync(mark) && readFileSync(mark, 'utf8') === lock;
  if (isInstalled()) return;

  const installOnce = async () => {
    if (isInstalled()) return null;
    console.log('Installing the packages…');
    const [npm, ...first] = npmCommand();
    const install = (...options) => run(npm, [...first, 'ci', ...options], { quiet: true });
    // Using what npm has cached saves a third of the time. It fails if the cache is older than the lock file, and is
    // then tried again without that option.
    let { code, output } = await install('--prefer-offline');
    if (code !== 0) ({ code, output } = await install());
    if (code !== 0) return output;
    await writeFile(mark, lock);
    return null;
  };
  // Each `npm ci` begins by deleting what the other one has installed.
  const failure = await inTurn(installOnce);
  if (failure !== null) giveUp(`npm ci failed:\n${failure}`);
}

const inTurn = (install) =>
  oneAtATime(join(ROOT, '.installing'), install, {
    onWait: () => console.log('Waiting for another run, which is installing…'),
  });

/**
 * Chromium and a font with Traditional Chinese: the tests and the stand-in for the desktop shell draw with them.
 * Root on Debian gets them through apt-get.
 */
export async function installChromium() {
  await refuseWithoutChromium();
  // apt-get refuses to work beside another one.
  const failure = await inTurn(async () => {
    const missing = await missingPrograms();
    return missing.length > 0 ? installWithApt(missing) : null;
  });
  if (failure !== null) giveUp(`apt-get failed:\n${failure}`);
}

/** Installs Debian's Chromium without windows beside the whole one. Where that fails, the tests take the whole one. */
export async function installPageChromium() {
  if (pageChromiumPath() !== '/usr/lib/chromium/chromium' || process.getuid() !== 0) return;
  await inTurn(async () => {
    const { code, output: version } = await run('dpkg-query', ['-W', '-f=${Version}', 'chromium'], {
      quiet: true,
    });
    // Another version would replace the Chromium that other runs are using.
    if (code === 0) await aptInstall([`chromium-headless-shell=${version}`]);
  });
}

/** Ends the run with a line that tells what is missing, if `installChromium` cannot install it. */
export async function refuseWithoutChromium() {
  const missing = await missingPrograms();
  if (missing.length === 0 || (process.getuid?.() === 0 && onPath('apt-get'))) return;
  giveUp(`Please install ${missing.join(' and ')} (or set VELMORA_CHROMIUM to an installed Chromium).`);
}

async function missingPrograms() {
  const missing = [];
  if (!chromiumPath()) missing.push('chromium');
  if (process.platform === 'linux' && !(await hasChineseFont())) missing.push('fonts-noto-cjk');
  return missing;
}

/** Returns the output of apt-get if it failed, or null. */
async function installWithApt(names) {
  console.log(`Installing ${names.join(' and ')}…`);
  const { code, output } = await aptInstall([...names, 'fontconfig']);
  return code === 0 ? null : output;
}

async function aptInstall(names) {
  const apt = (...words) =>
    run('apt-get', words, { quiet: true, env: { DEBIAN_FRONTEND: 'noninteractive' } });
  await apt('update');
  return apt('install', '-y', '--no-install-recommends', ...names);
}

async function hasChineseFont() {
  const { code, output } = await run('fc-list', [':lang=zh-tw', 'family'], { quiet: true });
  return code === 0 && output.trim() !== '';
}
