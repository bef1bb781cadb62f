import { join } from 'node:path';
import { seededNumbers } from '@velmora/test-kit/seeded-numbers';
import type { PracticeSite } from '../../practice-site/src/practice-site';
import type { RunningProgram } from '../program/running-program';
import { controlsOnScreen, type Control } from './controls-on-screen';
import { followRequests } from './follow-requests';
import { SITE_MOODS } from './site-moods';
import { whatStillWaits } from './state-of-the-page';

export interface RandomWalkOptions {
  site: PracticeSite;
  /** Signed in, and run with `EXPECTED_COMPLAINTS`. */
  program: RunningProgram;
  seed: number;
  apps: readonly string[];
  /** How many apps are gone to, round and round. */
  visits: number;
  stepsOfVisit: number;
  /** Takes some steps before the page is done with the one before. Such a walk is never quite the same again. */
  hurries?: boolean;
  tell(line: string): void;
}

/** What a site that refuses or is gone makes the program write into the console. */
export const EXPECTED_COMPLAINTS =
  /Failed to load resource|blocked by CORS policy|HttpError|讀取圖片失敗（|Failed to fetch|net::ERR_|WebSocket/;

const TEXTS = [
  '明天下午三點開會',
  '買牛奶、雞蛋',
  '「引號」與 <b>標籤</b>',
  '12',
  '2026-08-01',
  'https://example.com/a?b=c',
  '@',
  '/',
  '=1+',
  ' ',
];
const KEYS = [
  ...['Escape', 'Enter', 'Space', 'Tab', 'Shift+Tab', 'Backspace', 'Delete'],
  ...['ArrowDown', 'ArrowUp', 'ArrowLeft', 'ArrowRight'],
  ...['Control+z', 'Control+Shift+z', 'Control+a', 'Control+x', 'Control+v'],
];
const SIZES = [
  { width: 1280, height: 800 },
  { width: 700, height: 600 },
  { width: 1500, height: 950 },
];
const PICTURE = join(import.meta.dirname, '../platform-services/half-red-half-blue.heic');

/**
 * Presses, types and drags at random in one app after the other, while the site is by turns slow, refusing and gone.
 * Returns the faults that it met, each with the steps before it. The same seed walks the same way.
 */
export async function randomWalk(options: RandomWalkOptions): Promise<string[]> {
  const { site, program, seed, apps, visits, stepsOfVisit, hurries = false, tell } = options;
  const page = program.firstPage;
  const { mouse, keyboard } = page;
  const random = seededNumbers(seed);
  const pick = <Item>(items: readonly Item[]): Item => items[random(items.length)]!;
  const requests = followRequests(page);
  const presses = new Map<string, number>();
  const steps: string[] = [];
  const faults: string[] = [];

  /** Mostly picks one of those that were pressed least. */
  function pickControl(controls: readonly Control[]): Control {
    const pressesOf = ({ name }: Control) => presses.get(name) ?? 0;
    const least = Math.min(...controls.map(pressesOf));
    const control = pick(random(5) === 0 ? controls : controls.filter((each) => pressesOf(each) === least));
    presses.set(control.name, pressesOf(control) + 1);
    return control;
  }

  async function pressKey(): Promise<string> {
    const key = pick(KEYS);
    await keyboard.press(key);
    return `key ${key}`;
  }

  async function press(controls: readonly Control[], button: 'left' | 'right'): Promise<string> {
    const { name, x, y } = pickControl(controls);
    await mouse.click(x, y, { button });
    return `${button === 'left' ? 'press' : 'right-press'} ${name}`;
  }

  async function type(controls: readonly Control[]): Promise<string> {
    const boxes = controls.filter(({ takesText }) => takesText);
    if (boxes.length === 0) return press(controls, 'left');
    const { name, x, y } = pickControl(boxes);
    const text = pick(TEXTS);
    await mouse.click(x, y);
    await keyboard.insertText(text);
    return `type ${text} into ${name}`;
  }

  async function drag(controls: readonly Control[]): Promise<string> {
    const { name, x, y } = pickControl(controls);
    const [right, down] = [random(400) - 200, random(300) - 150];
    await mouse.move(x, y);
    await mouse.down();
    await mouse.move(x + right, y + down, { steps: 5 });
    await mouse.up();
    return `drag ${name} by ${right}, ${down}`;
  }

  async function resize(): Promise<string> {
    const size = pick(SIZES);
    await page.setViewportSize(size);
    return `resize to ${size.width} × ${size.height}`;
  }

  async function goBack(): Promise<string> {
    await page.evaluate(() => history.back());
    return 'go back';
  }

  async function takeStep(): Promise<string> {
    const controls = await controlsOnScreen(page);
    if (controls.length === 0) return pressKey();
    const share = random(100);
    if (share < 55) return press(controls, 'left');
    if (share < 60) return press(controls, 'right');
    if (share < 75) return type(controls);
    if (share < 90) return pressKey();
    if (share < 96) return drag(controls);
    return share < 98 ? resize() : goBack();
  }

  /** A press may have loaded the page anew while the site was gone. Then it waits for another one. */
  async function startAgainIfCutOff(): Promise<void> {
    const rail = page.getByRole('region', { name: '工作區導覽' });
    if ((await rail.count()) > 0) return;
    await page.reload();
    await rail.waitFor();
  }

  /** Presses nothing while the page loads anew. */
  async function pressOnTheRail(selector: string): Promise<void> {
    const rail = '[aria-label="工作區導覽"]';
    const pressIn = ([place, wanted]: readonly [string, string]) =>
      document.querySelector(place)?.querySelector<HTMLElement>(wanted)?.click();
    await page.evaluate(pressIn, [rail, selector] as const).catch(loadedAnew);
  }

  async function goTo(app: string): Promise<string> {
    // Whatever is open over the rail.
    for (let layers = 0; layers < 3; layers += 1) await keyboard.press('Escape');
    const isThere = () => new URL(page.url()).pathname.startsWith(`/${app}`);
    // A move that an earlier step began may end only now, and take this one's place. So there are further tries.
    for (let tries = 0; tries < 20 && !isThere(); tries += 1) {
      await pressOnTheRail(`[href="/${app}"], [aria-expanded=false][aria-label$="使用者選單"]`);
      if (app === 'settings') await pressOnTheRail('[role=dialog] [aria-label="設定"]');
      await page.waitForURL(isThere, { timeout: 5000 }).catch(() => {});
    }
    if (!isThere()) report(`No press leads to ${app} any more.`);
    return 'go there';
  }

  function report(fault: string): void {
    tell(`FAULT ${fault}`);
    faults.push(`${fault}\nSteps before it:\n${steps.slice(-20).join('\n')}`);
  }

  function reportFaults(): void {
    for (const words of program.complaints.splice(0)) report(words);
    for (const request of site.unknown.splice(0)) report(`No route of the site knows ${request}.`);
    for (const error of site.faults.splice(0)) report(`The site failed: ${String(error)}`);
  }

  async function visit(app: string): Promise<void> {
    const [name, disturb] = pick(Object.entries(SITE_MOODS));
    const from = random(stepsOfVisit / 2);
    const until = from + Math.floor(stepsOfVisit / 2);
    let makeWell = () => {};
    await startAgainIfCutOff();
    for (let at = 0; at < stepsOfVisit; at += 1) {
      if (at === from) makeWell = disturb(site);
      if (at === until) makeWell();
      const mood = at >= from && at < until ? name : 'well';
      const done = at === 0 ? await goTo(app) : await takeStep().catch(loadedAnew);
      steps.push(`${steps.length + 1} ${app}, site ${mood}: ${done}`);
      tell(steps.at(-1)!);
      if (!hurries || random(3) > 0) await requests.settle();
      reportFaults();
    }
    const waiting = await whatStillWaits(page);
    if (waiting) report(`The site is well again, and this still waits: ${waiting}`);
  }

  // Nobody caught these, so it does not matter that a refusing site was behind them.
  page.on('pageerror', ({ name, message, stack }) => report(`Uncaught ${name}: ${message}\n${stack}`));
  page.on('filechooser', (chooser) => void chooser.setFiles(PICTURE).catch(() => {}));
  const sayYes = () => void (window.confirm = () => true);
  await page.context().addInitScript(sayYes);
  await page.evaluate(sayYes);
  // Every box of the computer is cancelled.
  for (let boxes = 0; boxes < visits * stepsOfVisit; boxes += 1) program.hand.boxes.answerNext(null);

  tell(`The seed of this walk is ${seed}.`);
  for (let at = 0; at < visits; at += 1) await visit(apps[at % apps.length]!);
  return faults;
}

/** A step fails when the one before it made the page load anew. */
function loadedAnew(error: Error): string {
  if (/context was destroyed|navigation/i.test(error.message)) return 'none, since the page loads anew';
  throw error;
}
