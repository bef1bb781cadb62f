import { resolve } from 'node:path';
import { SEEDED_GITHUB } from './features/github/seed';
import { startPracticeSite } from './practice-site';

const USUAL_PORT = 8787;

/** The practice site by itself, with every seed and kept data. Whoever started it is told its addresses. */
async function main() {
  const { PORT, VELMORA_SITE_DATA } = process.env;
  const startOn = (port: number) =>
    startPracticeSite({
      port,
      seeds: 'all',
      pace: 1,
      dataFolder: {
        path: resolve(VELMORA_SITE_DATA || '.practice-data'),
        fresh: process.argv.includes('--fresh'),
        say: console.log,
      },
    });
  const site = await startOn(PORT ? Number(PORT) : USUAL_PORT).catch((error: NodeJS.ErrnoException) => {
    if (PORT || error.code !== 'EADDRINUSE') throw error;
    return startOn(0);
  });

  // Faults were printed when they happened. "disconnect" comes when whoever started the site was killed.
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
