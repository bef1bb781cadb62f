import { resolve } from 'node:path';
import { startPracticeSite } from './practice-site';

const USUAL_PORT = 8787;

/** The practice site by itself, with every seed and kept data. Whoever started it is told its address. */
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
  process.send?.(site.address);
}

void main();
