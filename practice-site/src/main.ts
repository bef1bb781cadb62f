import { startPracticeSite } from './practice-site';

/** The practice site by itself, on the port that `PORT` names. Whoever started it is told its address. */
async function main() {
  const { PORT } = process.env;
  const site = await (PORT
    ? startPracticeSite({ seeds: 'all', pace: 1, port: Number(PORT) })
    : startPracticeSite({ seeds: 'all', pace: 1, port: 8787 }).catch(() => startPracticeSite({ seeds: 'all', pace: 1 })));
  console.log(`The practice site stands at ${site.address}`);
  process.send?.(site.address);
}

void main();
