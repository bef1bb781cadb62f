import type { Page } from 'playwright-core';
import type { PracticeSite } from '../../practice-site/src/practice-site';
import { readEveryStore } from '../program/kept-on-the-device';
import { TYPED_TEXTS } from './typed-texts';
import { wordsOfSite } from './words-of-the-site';
import { copyWhatIsOffered, openDialogs, wordsOnScreen } from './words-of-the-page';

/** How long it may take until a site that works has received what waits for it. */
const PATIENCE_MS = 60_000;

const ELSEWHERE = '/settings/preferences';

interface Typed {
  text: string;
  /** Says what was typed where, for the report of a loss. */
  told: string;
  address: string;
  /** How many addresses the page had visited by then. */
  addresses: number;
  /** The conversations that the page had just asked the site about. One of them may be open before the address says so. */
  opened: string[];
  /** The message whose thread it was typed into. */
  thread: string | undefined;
  /** The id that `openDialogs` has given to the dialog around the text. */
  dialog: string | undefined;
  /** How many questions had been answered and how many AI conversations there were when the text was typed. */
  questions: number;
  chats: number;
}

export type TypedWords = ReturnType<typeof createTypedWords>;

/** A ledger of the texts that the walk has typed, each used only once, until it is known what became of them. */
export function createTypedWords(site: PracticeSite, page: Page, tell: (line: string) => void) {
  let open: Typed[] = [];
  let count = 1000;
  let questions = 0;
  const addresses = [page.url()];
  page.on('framenavigated', (frame) => frame === page.mainFrame() && addresses.push(frame.url()));
  const chatsOfSite = () => site.tables.ai_conversations.all();

  function settle(how: string, has: (text: string, typed: Typed) => boolean): void {
    const settled = open.filter((typed) => has(typed.text, typed));
    open = open.filter((typed) => !settled.includes(typed));
    for (const { text } of settled) tell(`  ${text}: ${how}`);
  }

  function settleStored(): void {
    if (open.length === 0) return;
    const stored = wordsOfSite(site);
    settle('at the site', (text) => stored.includes(text));
  }

  const goTo = (address: string) =>
    page.evaluate((to) => {
      history.pushState({ idx: (history.state?.idx ?? 0) + 1, key: 'walk' }, '', to);
      dispatchEvent(new PopStateEvent('popstate', { state: history.state }));
    }, address);

  async function openThread(messageId: string): Promise<void> {
    const message = page.locator(`[data-message-id="${messageId}"]`).first();
    // Its buttons are only there once the pointer has reached it.
    await message.hover({ timeout: 5000 }).catch(() => {});
    const opener = message.getByRole('button', { name: /^回覆串$|則回覆/ }).first();
    // A toast may lie over the buttons of the last message, so the pointer does not press them.
    await opener
      .evaluate((button: HTMLElement) => button.click(), undefined, { timeout: 5000 })
      .catch(() => {});
  }

  async function appears(text: string): Promise<boolean> {
    const until = Date.now() + 5000;
    while (Date.now() < until) {
      if ((await wordsOnScreen(page)).includes(text)) return true;
      await page.waitForTimeout(100);
    }
    return false;
  }

  /** A new chat that the site has refused has no address. A toast brings it back with all that was written in it. */
  async function comesBackWithItsChat({ text }: Typed): Promise<boolean> {
    const offers = page.locator('li').filter({ hasText: '再試一次會帶回在裡面寫好的訊息' });
    for (const offer of await offers.getByRole('button', { name: '再試一次' }).all()) {
      await offer.click({ timeout: 5000 }).catch(() => {});
      if (await appears(text)) return true;
    }
    return false;
  }

  /** Opens the panel that keeps the Commit message while it is closed. Returns false if there is none, or it is open. */
  async function openSidePanel(): Promise<boolean> {
    const toggle = page.locator('[data-test=side-panel-toggle]:visible');
    if ((await toggle.count()) === 0 || (await page.locator('[data-test=side-panel]:visible').count()) > 0)
      return false;
    await toggle.first().click({ timeout: 5000 });
    return true;
  }

  /**
   * Whether the text is on the screen again when the walk goes back to where it was typed, because the app has kept it
   * as a draft. The first message of a new chat creates a conversation, and what is typed after it becomes the draft of
   * that conversation. So the addresses of new conversations are tried too. If only a closed panel holds the text, the
   * app asks before the walk leaves it, which `wasDismissedSince` notices.
   */
  async function comesBack({
    text,
    address: typedAt,
    addresses: had,
    chats,
    opened,
    thread,
  }: Typed): Promise<boolean> {
    const here = page.url();
    // The bare address of the AI Agent leads to the tab that was open last.
    const address = typedAt.replace(/\/ai-agent$/, '$&/conversation');
    // While a visit begins, the address may still name a conversation that the person has already left.
    const chatList = address
      .replace(/(\/coding)(?:\/new\/[\da-f-]+)?$/, '$1/conversation')
      .replace(/(\/conversation)\/[\da-f-]+$/, '$1');
    const begun = chatsOfSite().slice(Math.max(0, chats - 1));
    const ids = chatList.endsWith('/conversation') ? [...begun.map(({ id }) => id), ...opened] : [];
    const chatAddresses = ids.map((id) => `${chatList}/${id}`);
    // The address may change a moment before or after the page itself. So the text may belong to one of the addresses
    // just before and after the noted one.
    const places = new Set([address, ...addresses.slice(Math.max(0, had - 3), had + 2), ...chatAddresses]);
    // A new chat has no address of its own until the site has created it, or has found the one that exists already.
    if (address.endsWith('/conversation/internal'))
      for (const { id } of site.tables.chat_conversations.all()) places.add(`${address}/${id}`);
    let isThere = false;
    await goTo(ELSEWHERE);
    await page.waitForFunction(() => document.querySelector('[data-test=workspace-route-content]'));
    for (const place of places) {
      await goTo(place);
      if (thread) await openThread(thread);
      isThere = (await appears(text)) || ((await openSidePanel()) && (await appears(text)));
      if (isThere) break;
    }
    await goTo(here);
    return isThere;
  }

  /**
   * Whether the walk has agreed to lose the text, or has copied it, since it was typed. The site may refuse a text only
   * after the walk has left the screen. The page then offers it for copying in a toast.
   */
  async function wasDismissedSince(typed: Typed): Promise<boolean> {
    await copyWhatIsOffered(page);
    const isDismissed = (text: string) => walk.questions > 0 || walk.dismissed.join().includes(text);
    return typed.questions < questions || page.evaluate(isDismissed, typed.text);
  }

  return {
    next: () => TYPED_TEXTS[++count % TYPED_TEXTS.length]!.replace('#', String(count)),
    async typed(text: string, told: string): Promise<void> {
      const around = (selector: string) =>
        page.evaluate((its) => ({ ...document.activeElement?.closest<HTMLElement>(its)?.dataset }), selector);
      const { threadOf: thread } = await around('[data-thread-of]');
      const { dialogOfWalk: dialog } = await around('[data-dialog-of-walk]');
      open.push({
        ...{ text, told, thread, dialog, questions },
        address: page.url(),
        addresses: addresses.length,
        chats: chatsOfSite().length,
        opened: site.asked
          .slice(-30)
          .flatMap(({ path }) => path.match(/(?<=\/conversations\/)[\da-f-]{36}/) ?? []),
      });
    },
    settleStored,
    /** Words that disappear in a step that removes them on purpose are not lost. */
    async tookAway(before: string, now?: string): Promise<void> {
      const after = now ?? (await wordsOnScreen(page));
      settle('taken away', (text) => before.includes(text) && !after.includes(text));
    },

    /** The words in these dialogs are not lost when they close. Their other tabs may contain words too. */
    async cancelled(dialogs: readonly string[]): Promise<void> {
      const open = await openDialogs(page);
      const closed = dialogs.filter((dialog) => !open.includes(dialog));
      settle('cancelled', (_, { dialog }) => dialog !== undefined && closed.includes(dialog));
    },

    /**
     * Text in the settings of a deleted thing is not lost. The site may only delete the thing some steps after the
     * press.
     */
    deleted: (id: string) =>
      settle('deleted with their place', (_, { address }) => address.includes(`/${id}`)),

    /** The walk copied these words from an offer, or agreed to lose them when they were on the screen. */
    dismissed: (words: string) => settle('dismissed', (text) => words.includes(text)),

    /**
     * Must be called when the walk has agreed to lose unsaved text. That text may have been in a closed part of the
     * page, so `dismissed` does not find it among the visible words.
     */
    agreed: () => void (questions += 1),

    dismissedAll: () => settle('dismissed', () => true),

    /** Returns the texts that were lost. Texts that are still on the screen stay in the ledger. */
    async takeLost(): Promise<string[]> {
      const lost: Typed[] = [];
      settleStored();
      const shown = await wordsOnScreen(page);
      for (const typed of open.filter(({ text }) => !shown.includes(text))) {
        // Begins after the first look, which alone takes minutes on a busy computer.
        let until = Infinity;
        const isKept = async () =>
          Object.values(await readEveryStore(page))
            .join()
            .includes(typed.text);
        let isFound: boolean;
        do {
          isFound =
            (await comesBack(typed)) ||
            (await comesBackWithItsChat(typed)) ||
            (await wasDismissedSince(typed)) ||
            (await isKept());
          settleStored();
          isFound ||= !open.includes(typed);
          until = Math.min(until, Date.now() + PATIENCE_MS);
        } while (!isFound && Date.now() < until);
        if (!isFound) lost.push(typed);
        settle(isFound ? 'a draft, or dismissed' : 'LOST', (text) => text === typed.text);
      }
      return lost.map(({ text, told, address }) => `${text} (${told}, at ${address})`);
    },
  };
}
