import { accessSync, constants, mkdirSync, readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { chromiumForTheAgent } from './desktop-shell/chromium/chromium-for-the-agent';
import { announceToRunningProgram } from './desktop-shell/chromium/one-instance';
import { createStandIn } from './desktop-shell/chromium/stand-in';
import { gitHubBaseOf, siteAddressOf } from './site-address';
import { startProgram } from './start-program';

/**
 * Starts the program without Electron, on the stand-in that runs its pages in an installed Chromium. For development
 * where Electron cannot start. docs/README.md lists its settings.
 */
const env = process.env;
const SYSTEMS = ['windows', 'macos', 'linux'] as const;
const hasScreen = Boolean(env.DISPLAY ?? env.WAYLAND_DISPLAY) && env.VELMORA_SCREEN !== 'none';
const configFolder = env.XDG_CONFIG_HOME ?? join(homedir(), '.config');
const userDataFolder = resolve(env.VELMORA_DATA ?? join(configFolder, 'velmora-stand-in'));
const chromium = env.VELMORA_CHROMIUM ?? 'chromium';

try {
  mkdirSync(userDataFolder, { recursive: true });
  accessSync(userDataFolder, constants.W_OK);
} catch (error) {
  const { code } = error as NodeJS.ErrnoException;
  console.error(`${userDataFolder} cannot be written to (${code}). Name another folder in VELMORA_DATA.`);
  process.exit(1);
}

const { shell, controls } = createStandIn({
  system: SYSTEMS.find((name) => name === env.VELMORA_SYSTEM) ?? 'linux',
  packaged: false,
  version: (
    JSON.parse(readFileSync(join(import.meta.dirname, '../../package.json'), 'utf8')) as { version: string }
  ).version,
  userDataFolder,
  pageScript: readFileSync(join(import.meta.dirname, 'stand-in.cjs'), 'utf8'),
  chromium,
  screen: hasScreen ? 'real' : { width: 1440, height: 900 },
  answeredBy: 'person',
  openToDebuggers: env.VELMORA_DEBUG === '1',
  exit: (code) => process.exit(code),
  say: (words) => console.log(words),
});
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => void controls.end());

/** `npm start` asks with this word first, since a program that runs already needs no second site. */
const ONLY_IF_RUNNING = '--only-if-running';

async function main(): Promise<void> {
  const running = await announceToRunningProgram(userDataFolder);
  if (running) {
    const { startedIn, address } = running;
    console.log('The program is already running, and its window has come to the front.');
    if (startedIn && startedIn !== process.cwd()) console.log(`It was started in ${startedIn}, not here.`);
    if (address) console.log(`See and use it at ${address}`);
  }
  if (running || process.argv.includes(ONLY_IF_RUNNING)) process.exit(running ? 0 : 1);

  const started = await startProgram(shell, {
    siteAddress: siteAddressOf(false),
    gitHubBase: gitHubBaseOf(false),
    pageFolder: join(import.meta.dirname, '../pages'),
    chrome: chromiumForTheAgent({ chromium, userDataFolder, hasScreen }),
  });
  if (!started) return;
  console.log(
    'This runs on a stand-in for Electron, which encrypts secrets with a key that is stored in a file.',
  );
  if (!hasScreen)
    console.log(`There is no screen here. See and use the program at ${await controls.showLivePicture()}`);
  if (env.VELMORA_DEBUG === '1') console.log(`Debuggers reach it at ${await controls.debuggingAddress()}`);
}

void main();
