import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { chromiumPath } from './chromium-path.mjs';
import { installChromium, installPackages } from './install.mjs';
import { giveUp, ROOT, run } from './run.mjs';
import { sandboxProblem } from './sandbox-problem.mjs';

const isLinux = process.platform === 'linux';

/** `npm start`: installs what is missing, builds, starts the practice site when no other site is set, and opens the program. */
await installPackages();
// The stand-in for the desktop shell needs Linux.
if (!isLinux && !electronProgram()) {
  console.log('Fetching Electron…');
  const { code, output } = await run(process.execPath, ['node_modules/electron/install.js'], { quiet: true });
  if (code !== 0) giveUp(`Electron could not be fetched:\n${output}`);
}
const hasScreen = !isLinux || Boolean(process.env.DISPLAY ?? process.env.WAYLAND_DISPLAY);
// Without a screen, only the stand-in can show the program.
const electron = hasScreen && process.env.VELMORA_SCREEN !== 'none' && electronProgram();
if (!electron) await installChromium();
const sandbox = electron && isLinux && sandboxProblem(dirname(electron));
if (sandbox) giveUp(sandbox);

console.log('Building…');
const home = folderOfThisRun();
process.once('exit', () => rmSync(home, { recursive: true, force: true }));
const build = await run(process.execPath, ['scripts/build.mjs', home], { quiet: true });
if (build.code !== 0) giveUp(build.output);

const standIn = join(home, 'dist/main/chromium-main.cjs');
if (!electron) {
  const { code } = await run(process.execPath, [standIn, '--only-if-running']);
  if (code === 0) {
    if (process.argv.includes('--fresh')) {
      console.log('Nothing was begun anew: end that program first, and start again with --fresh.');
    }
    process.exit();
  }
}

const started = [];
const start = (command, args, { env = {}, ipc = false }) => {
  const child = spawn(command, args, {
    cwd: ROOT,
    env: { ...process.env, ...env },
    stdio: ['inherit', 'inherit', 'inherit', ...(ipc ? ['ipc'] : [])],
  });
  started.push(child);
  return child;
};

let peers = {};
if (!process.env.VELMORA_SITE) {
  const practiceSite = start(
    process.execPath,
    [join(home, 'dist/main/practice-site.cjs'), ...process.argv.slice(2)],
    { ipc: true },
  );
  const addresses = await new Promise((resolve) => {
    practiceSite.once('message', resolve);
    practiceSite.once('exit', () => resolve(null));
  });
  // The practice site has already printed the reason.
  if (!addresses) process.exit(1);
  peers = { VELMORA_SITE: addresses.site, ...(addresses.gitHub && practiceGitHub(addresses)) };
}

const program = electron
  ? start(electron, [home], { env: peers })
  : start(process.execPath, [standIn], {
      env: { ...peers, VELMORA_CHROMIUM: chromiumPath() },
    });

const end = () => started.forEach((child) => child.kill());
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.once(signal, end);
program.once('exit', (code) => {
  end();
  process.exitCode = code ?? 0;
});

/**
 * The program loads its apps when they are first opened. So it runs from a build of its own, whose files no later build
 * deletes. The folder is named after this process. If the process is killed, the next start deletes it.
 */
function folderOfThisRun() {
  const runs = join(ROOT, '.running');
  mkdirSync(runs, { recursive: true });
  for (const pid of readdirSync(runs)) {
    if (!isRunning(Number(pid))) rmSync(join(runs, pid), { recursive: true, force: true });
  }
  return join(runs, String(process.pid));
}

function isRunning(pid) {
  try {
    return process.kill(pid, 0);
  } catch (error) {
    return error.code === 'EPERM';
  }
}

/**
 * A Push uses the sign-in of the person's own git. So for this run, their git gets a sign-in for the practice site's
 * GitHub, and for no other address.
 */
function practiceGitHub({ gitHub, gitHubLogin }) {
  const count = Number(process.env.GIT_CONFIG_COUNT ?? 0);
  return {
    VELMORA_GITHUB: gitHub,
    GIT_CONFIG_COUNT: String(count + 1),
    [`GIT_CONFIG_KEY_${count}`]: `credential.${gitHub}.helper`,
    [`GIT_CONFIG_VALUE_${count}`]: `!printf 'username=${gitHubLogin}\\npassword=${gitHubLogin}\\n' #`,
  };
}

/** Returns the path of Electron's program file, or undefined if Electron was not downloaded. */
function electronProgram() {
  const folder = join(ROOT, 'node_modules/electron');
  const mark = join(folder, 'path.txt');
  const file = existsSync(mark) && join(folder, 'dist', readFileSync(mark, 'utf8'));
  return file && existsSync(file) ? file : undefined;
}
