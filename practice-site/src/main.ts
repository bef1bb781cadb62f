import { resolve } from 'node:path';
import { SEEDED_GITHUB } from './features/github/seed';
import { startPracticeSite } from './practice-site';

const USUAL_PORT = 8787;

/**
 * Runs the practice site by itself, with every seed and with stored data. It sends its addresses to the process that
 * started it.
 */
async function main() {
  const { PORT, VELMORA_SITE_DATA } = process.env;
  const dataFolder = resolve(VELMORA_SITE_DATA || '.practice-data');
  const startOn = (port: number) =>
    startPracticeSite({
      port,
      seeds: 'all',
      pace: 1,
      dataFolder: {
        path: dataFolder,
        fresh: process.argv.includes('--fresh'),
        say: console.log,
      },
    });
  const site = await startOn(PORT ? Number(PORT) : USUAL_PORT).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'EADDRINUSE' && !PORT) return startOn(0);
    // The computer refused something that the person can choose differently.
    if (error.syscall === 'listen' || error.code === 'ERR_SOCKET_BAD_PORT')
      console.error(`Port ${PORT} cannot be used (${error.code}). Name another one in PORT.`);
    else if (error.syscall)
      console.error(
        `${dataFolder} cannot be written to (${error.code}). Name another folder in VELMORA_SITE_DATA.`,
      );
    else throw error;
    return process.exit(1);
  });

  // Faults were already printed. "disconnect" occurs when the process that started the site was killed.
  const end = () =>
    void site
      .close()
      .catch(() => {})
      .then(() => process.exit());
  for (const event of ['SIGINT', 'SIGTERM', 'SIGHUP', 'disconnect']) process.on(event, end);

  console.log(`The practice site stands at ${site.address}`);
  const gitHub = await site.services.gitHub.address().catch((error: unknown) => {
    console.warn('Its GitHub did not start. Is git installed?', String(error));
  });
  process.send?.({ site: site.address, gitHub, gitHubLogin: SEEDED_GITHUB.login });
}

void main();
