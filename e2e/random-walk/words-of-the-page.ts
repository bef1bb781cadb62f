import type { Page } from 'playwright-core';

/**
 * Matches messages about a failed request. Three texts with 「失敗」 must not match: 「失敗」 alone is the state of a
 * workflow's run, 「示範失敗」 is an order to the practice site's agent, and 「會直接失敗」 is in the help of a setting.
 */
export const SAYS_FAILED =
  /(?<!^|示範|會直接)失敗(?:了?[。！]?$|，請)|讀不到|請再試一次|無法(?:儲存|讀取|載入|送出|連|取得|更新|建立|刪除)|沒有(?:存|送出|完成)/;
/**
 * Matches messages about an empty list. 「天還沒有亮」 and 「（還沒有專案）」 must not match, because they are in a text and in a name
 * of the example data, 「沒有任何項目時」 because it is in the help of a node's setting, and 「尚無評價」 because it
 * is about a template that was read.
 */
export const SAYS_NONE =
  /還沒有(?!讀到|存|亮|專案）)|尚無(?!評價)|目前沒有|沒有(?:可|符合|匹配|找到|任何(?!項目時))|找不到|（沒有）/;

/** A text that matches one of the two above. */
export interface Saying {
  words: string;
  /** The first words of each part of the page that holds the text, the smallest part first: mostly their titles. */
  titles: string[];
  path: string;
}

interface Recorded {
  /** What the page has painted, if only for one frame. */
  said: Saying[];
  /**
   * Texts that do not count as lost if they disappear: all that was on the screen when a question about unsaved text
   * was answered with yes, all that was copied, and what a starter prompt has replaced.
   */
  dismissed: string[];
  /** The ids of the dialogs in which 取消 or 關閉 was pressed, as `openDialogs` gave them. */
  givenUp: string[];
  /** How many questions were answered. */
  questions: number;
}

declare global {
  // oxlint-disable-next-line no-var -- no other word declares a global
  var walk: Recorded & {
    wordsOnScreen(): string;
    sayingsOnScreen(): Saying[];
    copyOffered(): void;
    leavesUnasked: boolean;
  };
}

/** Records what the page says, and answers its questions with yes, in each document that the window opens. */
export async function recordPage(page: Page): Promise<void> {
  const words = `${SAYS_FAILED.source}|${SAYS_NONE.source}`;
  await page.context().addInitScript(recordInPage, words);
  await page.reload();
  await page.getByTestId('workspace-route-content').waitFor();
}

/** Reloads the page without the question about unsaved words. Returns whether the page would have asked it. */
export async function reloadUnasked(page: Page): Promise<boolean> {
  const hasUnsaved = await page.evaluate(() => {
    const mayLeave = dispatchEvent(new Event('beforeunload', { cancelable: true }));
    walk.leavesUnasked = true;
    return !mayLeave;
  });
  await page.reload();
  await page.getByTestId('workspace-route-content').waitFor();
  return hasUnsaved;
}

/** Returns what was recorded since the last call, which is nothing while the page reloads. */
export async function takeRecorded(page: Page): Promise<Recorded> {
  const take = () => {
    const { questions } = walk;
    walk.questions = 0;
    const [said, dismissed] = [walk.said.splice(0), walk.dismissed.splice(0)];
    return { said, dismissed, givenUp: walk.givenUp.splice(0), questions };
  };
  return page.evaluate(take).catch(() => ({ said: [], dismissed: [], givenUp: [], questions: 0 }));
}

/** Copies the words that the page offers in a toast because they have no other place left. */
export async function copyWhatIsOffered(page: Page): Promise<void> {
  // There is no toast while the page reloads.
  await page.evaluate(() => walk.copyOffered()).catch(() => {});
}

/** The words of the whole page, those in its boxes included. */
export const wordsOnScreen = (page: Page): Promise<string> =>
  page.evaluate(() => walk.wordsOnScreen()).catch(() => '');

/** Returns the text of the box that has the focus, with its line breaks. */
export const wordsInFocus = (page: Page): Promise<string> =>
  page
    .evaluate(() => {
      const box = document.activeElement;
      const isInput = box instanceof HTMLInputElement || box instanceof HTMLTextAreaElement;
      return isInput ? box.value : box instanceof HTMLElement ? box.innerText : '';
    })
    .catch(() => '');

/** Returns the selected part of the text, if the focus is in a box of several lines. */
export const selectedInFocus = (page: Page): Promise<string> =>
  page
    .evaluate(() => {
      const box = document.activeElement;
      return box instanceof HTMLTextAreaElement ? box.value.slice(box.selectionStart, box.selectionEnd) : '';
    })
    .catch(() => '');

/** Returns an id for each open dialog. The id is written into the dialog, so that it stays the same. */
export const openDialogs = (page: Page): Promise<string[]> =>
  page
    .evaluate(() =>
      [...document.querySelectorAll<HTMLElement>('[role=dialog]')].map(
        ({ dataset }) => (dataset.dialogOfWalk ??= crypto.randomUUID()),
      ),
    )
    .catch(() => []);

export const sayingsOnScreen = (page: Page): Promise<Saying[]> =>
  page.evaluate(() => walk.sayingsOnScreen()).catch(() => []);

function recordInPage(words: string): void {
  const pattern = new RegExp(words);
  const recorded: Recorded = { said: [], dismissed: [], givenUp: [], questions: 0 };
  const wordsOnScreen = () => {
    const boxes = document.querySelectorAll<HTMLInputElement>('input, textarea');
    return [document.body.innerText, ...[...boxes].map(({ value }) => value)].join('\n');
  };
  const textsOf = (node: Node) => document.createTreeWalker(node, NodeFilter.SHOW_TEXT);
  const firstWordsOf = (part: Node) => {
    const texts = textsOf(part);
    while (texts.nextNode())
      if (texts.currentNode.nodeValue!.trim()) return texts.currentNode.nodeValue!.trim();
    return '';
  };
  const titlesOf = (text: Text) => {
    const titles = new Set<string>();
    for (let part = text.parentElement; part; part = part.parentElement) titles.add(firstWordsOf(part));
    titles.delete(text.data.trim());
    return [...titles];
  };
  const sayingOf = (text: Text) => ({
    words: text.data,
    titles: titlesOf(text),
    path: location.pathname,
  });
  const sayingsIn = (node: Node): Text[] => {
    const sayings: Text[] = [];
    const texts = textsOf(node);
    // Nobody sees the words of rows that are far from the view.
    const isSeen = (text: Text) => !text.parentElement?.closest('[data-far]');
    for (let text: Node | null = node; text; text = texts.nextNode())
      if (text instanceof Text && pattern.test(text.data) && isSeen(text)) sayings.push(text);
    return sayings;
  };
  const sayingsOnScreen = () => sayingsIn(document.body).map(sayingOf);
  const drawn = new Set<Text>();
  const recordPainted = () => {
    // An app that the person has just left is inert, and its words are not about the new address.
    for (const text of drawn)
      if (text.isConnected && pattern.test(text.data) && !text.parentElement!.closest('[inert]'))
        recorded.said.push(sayingOf(text));
    drawn.clear();
  };
  const copyOffered = () =>
    document.querySelectorAll<HTMLElement>('[data-stays][data-state=open] button').forEach((button) => {
      if (button.innerText.includes('複製')) button.click();
    });
  globalThis.walk = Object.assign(recorded, {
    ...{ wordsOnScreen, sayingsOnScreen, copyOffered },
    leavesUnasked: false,
  });
  const handlePress = ({ target }: Event) => {
    // The step may close the toast before the walk has seen it.
    copyOffered();
    // A toast without 複製 warns that closing it discards something, so closing it counts as an answered question.
    if ((target as Element).closest('[data-stays] [aria-label=關閉]')) recorded.questions += 1;
  };
  addEventListener('pointerdown', handlePress, true);
  // A mouse that is dragged a little on the button clicks it too. The × is also called 關閉, but has no text, and must
  // ask before anything is lost.
  const handleClick = ({ target }: Event) => {
    const button = (target as Element).closest<HTMLElement>('[role=dialog] > footer button');
    const id = button?.closest<HTMLElement>('[role=dialog]')?.dataset.dialogOfWalk;
    if (id && /^(?:取消|關閉)$/.test(button!.innerText)) recorded.givenUp.push(id);
    // The walk may have meant a button of a dialog that closed just before the press.
    if ((target as Element).closest('[data-test=starter-prompt]'))
      document.querySelectorAll('textarea').forEach(({ value }) => recorded.dismissed.push(value));
  };
  addEventListener('click', handleClick, true);
  // This listener is added before the page's own one, so it can keep that one from asking about unsaved words.
  addEventListener('beforeunload', (event) => walk.leavesUnasked && event.stopImmediatePropagation());
  window.confirm = () => {
    recorded.dismissed.push(wordsOnScreen());
    recorded.questions += 1;
    return true;
  };
  // The Built-in Browser also opens pages without a clipboard.
  if (isSecureContext) navigator.clipboard.writeText = async (text) => void recorded.dismissed.push(text);
  new MutationObserver((changes) => {
    for (const { target, addedNodes } of changes)
      [target, ...addedNodes].forEach((node, at) => {
        if (at > 0 || node instanceof Text) sayingsIn(node).forEach((text) => drawn.add(text));
      });
    if (drawn.size > 0) requestAnimationFrame(recordPainted);
  }).observe(document, { childList: true, subtree: true, characterData: true });
}
