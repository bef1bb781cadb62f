import { parseArgs } from 'node:util';
import { installPackages } from './install.mjs';

/** `npm run dev -- /document --as lin`: the page with hot reload, for any browser of the Chromium family. */
const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { as: { type: 'string', default: 'lin' } },
});

await installPackages();
const { startDevServer } = await import('./dev-server.mjs');
const server = await startDevServer({ personId: values.as, watch: true });
console.log(`Signed in as ${values.as}: ${server.addressOf(positionals[0] ?? '/ai-agent')}`);
console.log('Edits to the pages show at once. After an edit to the practice site, start again.');
