import { startPracticeSite } from './practice-site';

/** The practice site by itself, on the port that `PORT` names. Whoever started it is told its address. */
async function main() {
  const { PORT } = process.env;
  const site = await (PORT
    ? startPracticeSite({ port: Number(PORT) })
    : startPracticeSite({ port: 8787 }).catch(() => startPracticeSite()));
  console.log(`The practice site stands at ${site.address}`);
  process.send?.(site.address);
}

void main();
