import { join, relative } from 'node:path';
import { parseArgs } from 'node:util';
import { chromiumPath } from './chromium-path.mjs';
import { installChromium, installPackages } from './install.mjs';
import { settle, STEPS } from './picture-steps.mjs';
import { giveUp, ROOT } from './run.mjs';

const USAGE = `npm run picture -- /document [options] [steps]

Options
  --dark | --both     the dark theme, or one picture of each theme
  --size 800x600      the window, 1280x800 when not given
  --as lin            who is signed in
  --name NAME         writes .pictures/NAME.png

Steps run in the order given. A TARGET is a control's name, a label, a placeholder, a text or css=SELECTOR.
  --press TARGET   --right-press TARGET   --double-press TARGET   --hover TARGET   --wait TARGET
  --type TEXT      --key Control+Enter    --go /path              --pause MS
  --file PATH      answers the file chooser that the next press opens
  --offline        takes the page off the network
  --shot NAME      takes a picture on the way`;

const { values, positionals, tokens } = parseArgs({
  allowPositionals: true,
  tokens: true,
  options: {
    ...Object.fromEntries([...Object.keys(STEPS), 'shot'].map((step) => [step, { type: 'string' }])),
    offline: { type: 'boolean' },
    dark: { type: 'boolean' },
    both: { type: 'boolean' },
    size: { type: 'string', default: '1280x800' },
    as: { type: 'string', default: 'lin' },
    name: { type: 'string' },
    help: { type: 'boolean' },
  },
});
const [path] = positionals;
const [width, height] = values.size.split('x').map(Number);
if (values.help || !path?.startsWith('/') || !width || !height) giveUp(USAGE);

await installPackages();
await installChromium();
const { chromium } = await import('playwright-core');
const { startDevServer } = await import('./dev-server.mjs');
const [server, browser] = await Promise.all([
  startDevServer({ personId: values.as, watch: false }),
  chromium.launch({ executablePath: chromiumPath() }),
]);

const themes = values.both ? ['light', 'dark'] : [values.dark ? 'dark' : 'light'];
const page = await browser.newPage({
  viewport: { width, height },
  colorScheme: themes[0],
  locale: 'zh-TW',
  timezoneId: 'Asia/Taipei',
  reducedMotion: 'reduce',
});
page.on('pageerror', (error) => console.error(`page: ${error.stack}`));
page.on('console', (line) => {
  if (line.type() === 'error' || line.type() === 'warning') console.error(`page: ${line.text()}`);
});

try {
  await openPage();
  for (const { kind, name, value } of tokens) {
    if (kind !== 'option') continue;
    if (name === 'shot') await shoot(value);
    if (!(name in STEPS)) continue;
    await STEPS[name](page, value);
    await settle(page);
  }
} catch (error) {
  // The picture is still taken: it shows where the steps stopped.
  console.error(error.message);
  process.exitCode = 1;
}
await shoot(values.name ?? (path.split(/\W+/).filter(Boolean).join('-') || 'start'));
await browser.close();
await server.close().catch((error) => console.error(`site: ${error.message}`));
process.exit();

async function openPage() {
  // Vite compiles the page as it is asked for, which takes long on a busy machine.
  await page.goto(server.addressOf(path), { timeout: 120_000 });
  const workspace = page.locator('[data-test=workspace-route-content]');
  await workspace.or(page.locator('main[data-test]')).first().waitFor({ timeout: 120_000 });
  // Nothing moves on screen while the local database opens, so a still page alone does not show that it is done.
  if (await workspace.isVisible()) {
    const until = Date.now() + 30_000;
    while (server.site.sync.connections() === 0 && Date.now() < until) await page.waitForTimeout(100);
  }
  await settle(page, 1000);
  page.setDefaultTimeout(15_000);
}

async function shoot(name) {
  for (const theme of themes) {
    await page.emulateMedia({ colorScheme: theme });
    if (themes.length > 1) await settle(page);
    const file = join(ROOT, '.pictures', `${name}${theme === 'dark' ? '-dark' : ''}.png`);
    await page.screenshot({ path: file, animations: 'disabled' });
    console.log(relative(process.env.INIT_CWD ?? '.', file));
  }
  await page.emulateMedia({ colorScheme: themes[0] });
}
