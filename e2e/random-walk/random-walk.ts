import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { WIDE_QUERY } from '@velmora/core/ai-agent/side-panel/side-panel-shown';
import { SEND_FAILED_NOTICE } from '@velmora/core/conversation/send-box/chat-send';
import { BULK_WORDS } from '@velmora/core/dataset/bulk-change/bulk-words';
import { RESTORE_OVER_UNSAVED } from '@velmora/core/history/history-rules';
import {
  ASSET_FILTER_LABEL,
  MANAGE_MODE_LABEL,
  NORMAL_MODE_LABEL,
} from '@velmora/core/media-editor/asset/asset-words';
import { promptAssistantEndpoints } from '@velmora/core/media-editor/image-workspace/prompt-assistant-requests';
import { seededNumbers } from '@velmora/test-kit/seeded-numbers';
import type { PracticeSite } from '../../practice-site/src/practice-site';
import type { AskedRequest } from '../../practice-site/src/server/site-app';
import type { RunningProgram } from '../program/running-program';
import { controlsOnScreen, LEFT_ALONE, type Control } from './controls-on-screen';
import { followRequests } from './follow-requests';
import { SITE_MOODS, type SiteMood } from './site-moods';
import { shownByTheApp, whatStillWaits } from './state-of-the-page';
import { isTrueAtTheSite } from './true-sayings';
import { createTypedWords } from './typed-words';
import {
  copyWhatIsOffered,
  openDialogs,
  recordPage,
  reloadUnasked,
  SAYS_FAILED,
  SAYS_NONE,
  sayingsOnScreen,
  selectedInFocus,
  takeRecorded,
  wordsInFocus,
  wordsOnScreen,
  type Saying,
} from './words-of-the-page';
import { createIsOfSite, watchForTwins } from './words-of-the-site';

type SiteState = SiteMood | 'well' | 'well again';

export interface RandomWalkOptions {
  site: PracticeSite;
  /** Signed in as `WALKER`, and run with `EXPECTED_COMPLAINTS`. */
  program: RunningProgram;
  seed: number;
  apps: readonly string[];
  /** All of them, if none are named. */
  moods?: readonly SiteMood[];
  /** How many times the walk opens an app. It goes through the apps in turn. */
  visits: number;
  stepsOfVisit: number;
  /** Takes some steps before the page has finished the one before. Such a walk cannot be repeated exactly. */
  hurries?: boolean;
  tell(line: string): void;
}

/** What a site that refuses or is gone makes the program write into the console. */
export const EXPECTED_COMPLAINTS =
  /Failed to load resource|blocked by CORS policy|HttpError|FileUploadFailed|讀取圖片失敗（|Failed to load pending image|Failed to fetch|net::ERR_|WebSocket/;

/** Typed in addition to the texts of `typedWords`. They open menus, or are for boxes that accept no other text. */
const SPECIAL_TEXTS = [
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
/**
 * Steps by which a person removes typed text on purpose. Choosing another radio button or another kind of credential is
 * one of them, because it may remove the input with the text.
 */
const TAKES_AWAY =
  /^key (?:Backspace|Delete|Space|Control\+\w|Control\+Shift\+z|Arrow\w+ on radio)|^(?:press|drag) (?:radio|option "[^"]*金鑰")|^(?:press|drag menuitem|key Enter on) .*(?:取消|捨棄|刪除|移除|清除|清空|還原|復原|重設|不儲存|生成提示詞|button "(?:更換|同步)"$)/;
/**
 * These buttons close their dialog without a question. 申請加入 asks to join a project, and closes it when the site has
 * answered. A name for a new project, which was typed on the other tab of that dialog, is then no longer needed.
 */
const GIVES_UP_DIALOG = /button "(?:取消|申請加入)"$/;
/**
 * The page filters these lists itself. So it is true that nothing matches, also while the site cannot be read, if the
 * walk has typed into such a box.
 */
const NONE_MATCHES: Readonly<Record<string, RegExp>> = {
  沒有符合的選項: /: (type .* into|key Space on) combobox/,
  沒有符合條件的對話: /: type .* into input "搜尋對話"/,
  沒有匹配的技能: /: type .* into textarea "輸入訊息"/,
};
/**
 * The page may show these messages long after the request has failed: a cell offers refused text when the person leaves
 * it, and a picture that was not made keeps its card. A message is correct if the site has recently refused a request
 * with the path beside it.
 */
const TOLD_LATER: readonly (readonly [RegExp, RegExp])[] = [
  [/輸入的內容沒有存起來$/, /\/custom-data\/api\/rows\//],
  [/^圖片沒有做出來/, /\/images\/generate$/],
  // A page that was never created offers its text when the person leaves it.
  [/有修改沒有存起來$/, /\/document\/api\/pages$/],
  // After the person has left the page, a toast says so for some seconds.
  [/的操作沒有完成$|^無法複製頁面/, /\/document\/api\/pages\//],
];
const LATELY = -300;
/**
 * In these moods, the site accepts every change at once, so that none waits until it is well again. While it fails to
 * read, what is created waits, because the page first reads what is already there.
 */
const ACCEPTS_CHANGES: readonly SiteState[] = ['slow', 'losing some responses'];
const RAIL = '[aria-label="工作區導覽"]';
const SIZES = [
  { width: 1280, height: 800 },
  { width: 700, height: 600 },
  { width: 1500, height: 950 },
];
/**
 * Shows whole tables and boards. In a smaller window, which of their far columns and rows are rendered depends on where
 * the person has scrolled, on the keys pressed, and on earlier sizes of the window. A reload begins anew.
 */
const WHOLE_TABLE = { width: 6000, height: 2000 };
/** If nothing on the screen has changed for this long, it shows everything that the page has received. */
const STEADY_MS = 2500;
const ROWS_KEEP_PLACE_MS = 6000;
/** How long a page may take until it shows what it showed before its reload. */
const PATIENCE_MS = 60_000;
const PICTURE = readFileSync(join(import.meta.dirname, '../platform-services/half-red-half-blue.heic'));

/**
 * Presses, types and drags at random in one app after the other, while the site is by turns slow, refusing and gone.
 * Returns the faults that it met, each with the steps before it. The same seed walks the same way.
 */
export async function randomWalk(options: RandomWalkOptions): Promise<string[]> {
  const { site, program, seed, apps, visits, stepsOfVisit, hurries = false, tell } = options;
  const moods = options.moods ?? (Object.keys(SITE_MOODS) as SiteMood[]);
  const page = program.firstPage;
  const { mouse, keyboard } = page;
  const random = seededNumbers(seed);
  const pick = <Item>(items: readonly Item[]): Item => items[random(items.length)]!;
  const requests = followRequests(page);
  const presses = new Map<string, number>();
  const typedWords = createTypedWords(site, page, tell);
  /**
   * The texts about an empty list or a failure that the page showed while the site worked normally, each with its
   * place. They are not reported in times of trouble.
   */
  const usual = new Set<string>();
  /**
   * The texts that were already on the screen when the trouble of this visit began. They may be about an earlier
   * trouble.
   */
  let saidBeforeMood = new Set<string>();
  /**
   * Whether the trouble of this visit makes the site refuse changes. The page sends them again once the site is well.
   */
  let hasRefused = false;
  /** Whether the trouble of the previous visit did so. */
  let hadRefused = false;
  /** How many requests the site refused in the previous step. The page may only show those failures now. */
  let refusedBefore = 0;
  /** The dialogs in which something like 取消 was pressed. A slow site may keep them open for a while. */
  const givenUp: string[] = [];
  const steps: string[] = [];
  let stepCount = 0;
  /** Whether requests of the last step may still be running, because the walk hurried on. */
  let isUnsettled = false;
  /** How many requests of the page were looked at. */
  let askedBefore = site.asked.length;
  const faults: string[] = [];

  /** Mostly picks one of those that were pressed least. */
  function pickControl(controls: readonly Control[]): Control {
    const pressesOf = ({ name }: Control) => presses.get(name) ?? 0;
    const least = Math.min(...controls.map(pressesOf));
    const control = pick(random(5) === 0 ? controls : controls.filter((each) => pressesOf(each) === least));
    presses.set(control.name, pressesOf(control) + 1);
    return control;
  }

  /** If a thing is being renamed, Escape cancels the new name, which then does not count as lost. */
  async function pressEscape(): Promise<void> {
    const renamed = await page.evaluate(() => {
      const { activeElement: box } = document;
      return box instanceof HTMLInputElement && !box.closest('[role=dialog]') ? box.value : '';
    });
    await keyboard.press('Escape');
    await typedWords.tookAway(renamed);
  }

  async function pressKey(): Promise<string> {
    const picked = pick(KEYS);
    const focused = await page.evaluate(() => {
      const element = document.activeElement ?? document.body;
      const { tagName, role, ariaLabel, textContent } = element;
      return `${role ?? tagName.toLowerCase()} "${(ariaLabel ?? textContent ?? '').replace(/\s+/g, ' ').slice(0, 40)}"`;
    });
    const key = /^(?:Enter|Space)$/.test(picked) && LEFT_ALONE.test(focused) ? 'Tab' : picked;
    const boxBefore = await wordsInFocus(page);
    const selected = await selectedInFocus(page);
    await (key === 'Escape' ? pressEscape() : keyboard.press(key));
    // Enter may have split a typed text into two lines, or have put a line break in place of what was selected.
    const boxNow = await wordsInFocus(page);
    if (boxNow.replaceAll('\n', '') === boxBefore.replaceAll('\n', ''))
      await typedWords.tookAway(boxBefore, boxNow);
    if (key === 'Enter' && boxNow.includes('\n')) await typedWords.tookAway(selected, boxNow);
    // In a title, Enter moves the words behind the caret into the text of the page.
    if (key === 'Enter' && focused.startsWith('textarea "頁面標題"')) await typedWords.tookAway(boxBefore);
    // The list behind a dialog may still show the former title for a moment, so only the box itself is compared.
    if (/^(?:Backspace|Delete|Control)/.test(key)) await typedWords.tookAway(boxBefore, boxNow);
    return `key ${key} on ${focused}`;
  }

  async function press(controls: readonly Control[], button: 'left' | 'right'): Promise<string> {
    const { name, x, y } = pickControl(controls);
    const selected = await selectedInFocus(page);
    await mouse.click(x, y, { button });
    // The spoken words replace what is selected.
    if (name.includes('結束錄音')) await typedWords.tookAway(selected, '');
    return `${button === 'left' ? 'press' : 'right-press'} ${name}`;
  }

  async function type(controls: readonly Control[]): Promise<string> {
    const boxes = controls.filter(({ takesText }) => takesText);
    if (boxes.length === 0) return press(controls, 'left');
    const { name, x, y } = pickControl(boxes);
    const isSpecial = random(3) === 0;
    const text = isSpecial ? pick(SPECIAL_TEXTS) : typedWords.next();
    await mouse.click(x, y);
    const [screenBefore, boxBefore] = [await wordsOnScreen(page), await wordsInFocus(page)];
    // A toast may have come over the box before the click. Unlike a keyboard, this would then write wherever the caret was
    // left, such as into a part of a date.
    if (await page.evaluate(isFocusInText)) await keyboard.insertText(text);
    await typedWords.tookAway(screenBefore);
    // The text may be in the middle of earlier words now, while a list still shows those as an unsent message.
    const boxNow = await wordsInFocus(page);
    if (boxNow.includes(text)) await typedWords.tookAway(boxBefore, boxNow);
    const told = `type ${text} into ${name}`;
    if (!isSpecial && (await page.evaluate(isHeldByFocus, text))) await typedWords.typed(text, told);
    return told;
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
    if (share < 50) return press(controls, 'left');
    if (share < 54) return press(controls, 'right');
    if (share < 78) return type(controls);
    if (share < 92) return pressKey();
    if (share < 96) return drag(controls);
    return share < 98 ? resize() : goBack();
  }

  /** If a press has reloaded the page while the site was gone, the page has to be loaded again. */
  async function startAgainIfCutOff(): Promise<void> {
    // The rail is found by its selector, because an open dialog hides it from a search by role.
    const rail = page.locator(RAIL);
    if ((await rail.count()) > 0) return;
    await page.reload();
    await rail.waitFor();
  }

  /** Does nothing if the page is being reloaded. */
  async function pressOnTheRail(selector: string): Promise<void> {
    const pressIn = ([place, wanted]: readonly [string, string]) =>
      document.querySelector(place)?.querySelector<HTMLElement>(wanted)?.click();
    await page.evaluate(pressIn, [RAIL, selector] as const).catch(loadedAnew);
  }

  async function goTo(app: string): Promise<string> {
    // Closes whatever covers the rail.
    for (let layers = 0; layers < 3; layers += 1) await pressEscape().catch(loadedAnew);
    const isThere = () => new URL(page.url()).pathname.startsWith(`/${app}`);
    // A navigation that an earlier step began may end only now and replace this one, so there are several tries.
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
    faults.push(`${fault}\nSteps before it:\n${steps.slice(-30).join('\n')}`);
  }

  function reportFaults(): void {
    for (const words of program.complaints.splice(0)) report(words);
    for (const request of site.unknown.splice(0)) report(`No route of the site knows ${request}.`);
    for (const error of site.faults.splice(0)) report(`The site failed: ${String(error)}`);
  }

  /**
   * While the site only loses responses, the page must not report a failure. While the site fails to read, the page
   * must not say that a list is empty.
   */
  async function checkWords(siteIs: SiteState, asked: readonly AskedRequest[]): Promise<void> {
    await copyWhatIsOffered(page);
    const { said, dismissed, givenUp: cancelled, questions } = await takeRecorded(page);
    dismissed.forEach(typedWords.dismissed);
    givenUp.push(...cancelled);
    if (questions > 0) {
      typedWords.agreed();
      // Words that are typed into the old screen before it has gone would be lost with it.
      await requests.settle();
    }
    // Also those that came after the step was over, whose messages may already be on the screen.
    const refused = [...asked, ...site.asked.slice(askedBefore)].filter(({ status }) => status >= 400).length;
    const hasStopped = steps.slice(-30).some((step) => step.includes('press button "中止回覆"'));
    for (const [place, saying] of new Map(said.map((each) => [placeOf(each), each]))) {
      const { words, titles } = saying;
      if (siteIs === 'well') usual.add(place);
      if (usual.has(place) || saidBeforeMood.has(place) || isTrueAtTheSite(site, saying)) continue;
      if (steps.slice(-30).some((step) => NONE_MATCHES[words]?.test(step))) continue;
      // A message that was still on its way when the person stopped it stays unsent.
      if (words === SEND_FAILED_NOTICE && hasStopped) continue;
      // A page whose text is still being read cannot be copied.
      if (words === '複製失敗') continue;
      if (words.startsWith('找不到') && asked.some(({ status }) => status === 404)) continue;
      const wasRefused = TOLD_LATER.some(
        ([says, path]) =>
          says.test(words) &&
          site.asked.slice(LATELY).some((each) => each.status >= 400 && path.test(each.path)),
      );
      if (wasRefused) continue;
      const told = `${words} (below ${titles.slice(0, 3).join(', ')})`;
      if (siteIs === 'losing some responses' && SAYS_FAILED.test(words) && refused + refusedBefore === 0)
        report(`The site refused nothing, but the page says: ${told}`);
      if (siteIs === 'failing to read' && SAYS_NONE.test(words) && refused > 0)
        report(`Nothing could be read, but the page says: ${told}`);
    }
    refusedBefore = refused;
  }

  /** Takes a step, and looks at what has come of it. */
  async function follow(app: string, siteIs: SiteState, step: () => Promise<string>): Promise<void> {
    const twinsSince = watchForTwins(site);
    const shownBefore = await wordsOnScreen(page);
    const dialogsBefore = await openDialogs(page);
    const openBefore = page.url().split('/').at(-1)!;
    const done = await step();
    stepCount += 1;
    steps.push(`${stepCount} ${app}, site ${siteIs}: ${done}`);
    tell(steps.at(-1)!);
    const mayBeOfStepBefore = isUnsettled;
    isUnsettled = hurries && random(3) === 0 && !GIVES_UP_DIALOG.test(done);
    if (!isUnsettled) await requests.settle();
    const asked = site.asked.slice(askedBefore);
    askedBefore = site.asked.length;
    const writes = asked.filter(({ method }) => method !== 'GET' && method !== 'OPTIONS');
    for (const { method, path, status } of writes) {
      steps.push(`  ${method} ${path} ${status}`);
      tell(steps.at(-1)!);
      if (method === 'DELETE' && status < 400) typedWords.deleted(path.split('/').at(-1)!);
    }
    // The site answers these questions, but does not store them.
    for (const { path, body, status } of writes)
      if (path === promptAssistantEndpoints.chat.path && status < 400)
        typedWords.dismissed(JSON.stringify(body));

    if (TAKES_AWAY.test(done)) await typedWords.tookAway(shownBefore);
    // The form shows the restored version only once the site has answered, which may take some steps.
    if (done === 'press button "還原"' && shownBefore.includes(RESTORE_OVER_UNSAVED))
      typedWords.dismissed(shownBefore);
    // When many rows are edited at once, picking another field starts with an empty value.
    if (shownBefore.includes(BULK_WORDS.skipNote) && /^(?:press option|key Enter on combobox)/.test(done))
      await typedWords.tookAway(shownBefore);
    // The settings of a deleted node are deleted with it, but are not on the screen when that happens.
    if (app === 'workflow' && done === 'press button "刪除"') typedWords.deleted(openBefore);
    if (GIVES_UP_DIALOG.test(done)) givenUp.push(...dialogsBefore);
    reportFaults();
    // Once the site is well again, it also gets the changes of earlier steps that it had refused, some of them only in
    // the middle of the visit to the next app.
    const isLate = hadRefused || (siteIs.startsWith('well') && hasRefused);
    // One request may make several equal rows on purpose, such as the pictures for one prompt.
    const hasRepeated = writes.some(isRepeated);
    for (const twins of mayBeOfStepBefore || isLate || !hasRepeated ? [] : twinsSince())
      report(`One press made two rows in ${twins}`);
    await checkWords(siteIs, asked);
    if (givenUp.length > 0) await typedWords.cancelled(givenUp);
    typedWords.settleStored();
  }

  async function visit(app: string): Promise<void> {
    const mood = pick(moods);
    const from = random(stepsOfVisit / 2);
    const until = from + Math.floor(stepsOfVisit / 2);
    let makeWell = () => {};
    await startAgainIfCutOff();
    for (let at = 0; at < stepsOfVisit; at += 1) {
      if (at === from) {
        // Waits until earlier responses are shown, so that their texts are not mistaken for those of a failed read.
        await requests.settle();
        await checkWords('well', []);
        saidBeforeMood = new Set((await sayingsOnScreen(page)).map(placeOf));
        hadRefused = hasRefused;
        hasRefused = !ACCEPTS_CHANGES.includes(mood);
        makeWell = SITE_MOODS[mood](site);
      }
      if (at === until) makeWell();
      const siteIs = at < from ? 'well' : at < until ? mood : 'well again';
      await follow(app, siteIs, () => (at === 0 ? goTo(app) : takeStep().catch(loadedAnew)));
    }
    const waiting = await whatStillWaits(page);
    if (waiting) report(`The site is well again, and this still waits: ${waiting}`);
    for (const lost of await typedWords.takeLost()) report(`Typed words are lost: ${lost}`);
    if (mood === 'losing some responses') {
      const size = page.viewportSize() ?? SIZES[0]!;
      await compareWithTheSite();
      await page.setViewportSize(size);
    }
  }

  /**
   * Leaves the rows, shows all of them, and waits until those that no longer belong into their list have disappeared.
   * That takes some seconds.
   */
  async function leaveRows(): Promise<void> {
    const rows = page.locator('[data-test=grid-scroll-box], [data-test=board-scroll-box]');
    if ((await rows.count()) === 0) return;
    await page.evaluate(() => (document.activeElement as HTMLElement).blur());
    await mouse.move(0, 0);
    await page.setViewportSize(WHOLE_TABLE);
    await page.waitForTimeout(ROWS_KEEP_PLACE_MS);
  }

  /**
   * The site has saved everything, so the page must show the same data after a reload. Its own words may differ, since a
   * reload also closes panels and ends choices.
   */
  async function compareWithTheSite(): Promise<void> {
    // What the last step opens must be there before Escape is pressed.
    await requests.settle();
    // Each step may have opened another layer, such as a linked row above its row. As long as one dialog is open, it
    // keeps the focus, and no search box behind it can be cleared.
    for (let layers = 0; layers < stepsOfVisit; layers += 1) await keyboard.press('Escape');
    const searches = page.locator(
      'input:is([type=search], [enterkeyhint=search]):not(:placeholder-shown):visible',
    );
    // The locator leaves out empty inputs. So the last one is cleared first, and the positions of the others stay the
    // same. An input that has disappeared together with another one is skipped.
    for (const search of (await searches.all()).toReversed())
      await search.fill('', { timeout: 1000 }).catch(() => {});
    // A reload also closes these panels, forgets which rows were selected, starts with today, and shows the whole
    // workflow: `innerText` leaves out the cards that are far from the visible area.
    for (const closer of [
      page.getByRole('button', { name: '今天', exact: true }),
      page.getByRole('button', { name: '關閉執行面板', exact: true }),
      page.getByRole('button', { name: '取消選取', exact: true }),
      page.getByRole('region', { name: '回覆串' }).getByRole('button', { name: '關閉', exact: true }),
      page.getByRole('button', { name: '全部顯示', exact: true }),
      page.locator('[data-fold][aria-expanded=true]'),
    ])
      await closer.evaluateAll((buttons: HTMLElement[]) => buttons.forEach((button) => button.click()));
    // The panel of an AI chat only stays open where it has room beside the chat.
    if (!(await page.evaluate((query) => matchMedia(query).matches, WIDE_QUERY)))
      await page
        .getByTestId('side-panel-close')
        .evaluateAll((buttons: HTMLElement[]) => buttons.forEach((button) => button.click()));
    const assetFilter = page.getByRole('combobox', { name: ASSET_FILTER_LABEL, exact: true });
    if (await assetFilter.isVisible()) {
      await assetFilter.press('Enter');
      await page.getByRole('option').first().click();
    }
    const isManaging = page.getByRole('tab', { name: MANAGE_MODE_LABEL, exact: true, selected: true });
    if (await isManaging.isVisible())
      await page.getByRole('tab', { name: NORMAL_MODE_LABEL, exact: true }).press('Enter');
    // While everything is selected, `innerText` also has the far rows of long lists, which it otherwise leaves out.
    await page.evaluate(() => getSelection()?.removeAllRanges());
    let before: string[];
    let connects: number;
    await leaveRows();
    do {
      before = await shownByTheApp(page);
      connects = site.sync.asked.length;
      await page.waitForTimeout(STEADY_MS);
      // The reactions of a conversation only sync once it is open, for which the sync connects again.
    } while (site.sync.asked.length > connects || before.join() !== (await shownByTheApp(page)).join());
    const hadUnsaved = await reloadUnasked(page);
    typedWords.dismissedAll();
    // Words that wait in a form were on the screen, but never at the site.
    if (hadUnsaved) return;
    const isOfSite = createIsOfSite(site);
    const onlyIn = (lines: readonly string[], others: readonly string[]) =>
      lines.filter((line) => isOfSite(line) && !others.includes(line));
    const until = Date.now() + PATIENCE_MS;
    for (;;) {
      const after = await shownByTheApp(page);
      const [gone, added] = [onlyIn(before, after), onlyIn(after, before)];
      if (gone.length + added.length === 0) return;
      if (Date.now() > until)
        return report(`The page showed ${JSON.stringify(gone)}, and after a reload ${JSON.stringify(added)}`);
      await page.waitForTimeout(200);
    }
  }

  // An uncaught error is always a fault, even if the site had refused a request.
  page.on('pageerror', ({ name, message, stack }) => report(`Uncaught ${name}: ${message}\n${stack}`));
  let chosenFiles = 0;
  page.on('filechooser', (chooser) => {
    // Each file has another letter as its name, because two equal uploads are reported as one that was sent twice. That
    // comparison ignores numbers, so they cannot tell the files apart.
    const name = `${String.fromCharCode(97 + (chosenFiles++ % 26))}.heic`;
    void chooser.setFiles({ name, mimeType: 'image/heic', buffer: PICTURE }).catch(() => {});
  });
  await recordPage(page);
  // Cancels every dialog of the operating system.
  for (let boxes = 0; boxes < visits * stepsOfVisit; boxes += 1) program.controls.boxes.answerNext(null);

  tell(`The seed of this walk is ${seed}.`);
  for (let at = 0; at < visits; at += 1) await visit(apps[at % apps.length]!);
  return faults;
}

/** Names a text together with the app and the title below which it stands: the same words may be false elsewhere. */
const placeOf = ({ words, titles, path }: Saying) => [path.split('/')[1], titles[0], words].join(' > ');

/**
 * Whether an earlier request of the list has the same method and path. Requests for permission to join a live channel
 * do not count, because each channel sends its own to the same address.
 */
const isRepeated = ({ method, path }: AskedRequest, at: number, all: readonly AskedRequest[]) =>
  path !== '/broadcasting/auth' && all.findIndex((each) => each.method === method && each.path === path) < at;

/** A step fails if the one before it made the page reload. */
function loadedAnew(error: Error): string {
  if (/context was destroyed|navigation/i.test(error.message)) return 'none, since the page loads anew';
  throw error;
}

function isFocusInText(): boolean {
  const box = document.activeElement as HTMLElement;
  return box.matches('input, textarea') || box.isContentEditable;
}

/**
 * Whether the focused box contains the text and the page must keep it. Text that searches, filters a list of options or
 * is an address to open need not be kept. A box may also have refused the text.
 */
function isHeldByFocus(text: string): boolean {
  const box = document.activeElement as HTMLInputElement;
  if (box.matches('[type=search], [enterkeyhint=search], [enterkeyhint=go], input[role=combobox]'))
    return false;
  return (box.value ?? box.innerText).includes(text);
}
