import { startPracticeSite } from './practice-site';

/** The practice site by itself: `npm run site`, on the port that `PORT` names (else 8787). */
async function main() {
  const site = await startPracticeSite({ port: Number(process.env.PORT ?? 8787) });
  console.log(`The practice site stands at ${site.address}`);
}

void main();
