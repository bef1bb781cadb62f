import { startPracticeSite } from './practice-site';

/** The practice site by itself, on the port that `PORT` names (else 8787). Whoever started it is told its address. */
async function main() {
  const site = await startPracticeSite({ port: Number(process.env.PORT ?? 8787) });
  console.log(`The practice site stands at ${site.address}`);
  process.send?.(site.address);
}

void main();
