/*
 * Maps the name of each Browser Request to the function that carries it out, with a check of the
 * raw arguments in front. A request enters through `browserKinds`, whose entries come from
 * `kindOf`: it parses the arguments with the schema of that name and hands the result to the
 * matching entry of `CARRY_OUTS`. Most entries pass a callback to `readTab` or `actOnTab`;
 * switching and closing look up the page themselves and return `NO_TAB` if there is none.
 * Arguments that do not fit are thrown as `BadBrowserArguments`, not returned as an answer.
 */
import {
  BROWSER_REQUEST_ARGUMENTS,
  type BrowserRequestInput,
  type BrowserRequestKind,
} from '@velmora/core/browser-request/browser-request-kinds';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import * as v from 'valibot';
import { done, failedWith } from '../../signed-requests/request-answers';
import { chooseOption } from '../page-acting/choose-option';
import { clickElement } from '../page-acting/click-element';
import { keysOf } from '../page-acting/keys';
import { pressKeys } from '../page-acting/press-keys';
import { scrollPage } from '../page-acting/scroll-page';
import { typeText } from '../page-acting/type-text';
import { findInPage } from '../page-reading/find-in-page';
import { pageText } from '../page-reading/page-text';
import { snapshot } from '../page-reading/snapshot';
import { waitFor } from '../tab-page/wait-for';
import { BadBrowserArguments, type BrowserKind, type KindContext } from './browser-kind';
import { actOnTab, NO_TAB, addressAndTitleOf, leaveField, readTab } from './on-tab';
import { openPage } from './open-page';

/** A page that hangs is closed without being asked. */
const MOST_CLOSE_MS = 2_000;

/**
 * The mapped type demands an entry for each kind, with that kind's own input. A kind added to
 * `BrowserRequestKind` therefore does not compile until it is carried out here.
 */
type CarryOuts = {
  [Kind in BrowserRequestKind]: (
    input: BrowserRequestInput<Kind>,
    context: KindContext,
  ) => Promise<RequestAnswer>;
};

const CARRY_OUTS: CarryOuts = {
  open: openPage,

  snapshot: ({ tab, filter, ref }, context) =>
    readTab(context, tab, async (driver) => {
      // A null from `snapshot` is passed on as null, so it stays distinct from an answer whose
      // text is empty.
      const text = await snapshot(driver, filter, ref);
      return text === null ? null : { text };
    }),
  find: ({ tab, query }, context) =>
    readTab(context, tab, async (driver) => ({ lines: await findInPage(driver, query) })),
  read_text: ({ tab }, context) =>
    readTab(context, tab, async (driver) => ({ text: await pageText(driver) })),

  click: ({ tab, ref, double }, context) => actOnTab(context, tab, (page) => clickElement(page, ref, double)),
  type: (input, context) => actOnTab(context, input.tab, (page) => typeText(page, input, context.platform)),
  scroll: (input, context) =>
    actOnTab(context, input.tab, (page) => scrollPage(page, input), { onlyReads: true }),
  choose: (input, context) => actOnTab(context, input.tab, (page) => chooseOption(page, input)),
  async press({ tab, keys }, context) {
    // The keys are parsed before the tab is touched, so a bad combination ends the request without
    // any input to the page.
    const combination = keysOf(keys);
    if (!combination) throw new BadBrowserArguments(`"${keys}" is no key combination.`);
    const clipboard = context.browser.clipboardOf(context.conversationId);
    return actOnTab(context, tab, (page) => pressKeys(page, combination, clipboard));
  },

  async switch_tab({ tab }, { browser, conversationId }) {
    const page = browser.pageOf(conversationId, tab);
    if (!page) return NO_TAB;
    await browser.switchTab(conversationId, tab);
    await browser.cursor.restOn(page.driver);
    return done({ tab, ...addressAndTitleOf(page) });
  },
  async close_tab({ tab }, context) {
    const { browser, conversationId } = context;
    const page = browser.pageOf(conversationId, tab);
    if (!page) return NO_TAB;
    // This comes before the close, because a page may save a text only when its field is left.
    await leaveField(page, context);
    const { driver, holdups } = page;
    // If an earlier attempt has left a dialog open, no second `Page.close` is sent; the open
    // dialog is judged below.
    if (holdups.current() === null) {
      // Unlike `closeTab`, this lets the page ask about text that it has not saved.
      driver.send('Page.close').catch(() => {});
      await waitFor(holdups.onBegin, { ...context, ms: MOST_CLOSE_MS });
    }
    const dialog = holdups.dialog();
    if (dialog?.asksToStay) return failedWith(dialog.notice);
    await browser.closeTab(conversationId, tab);
    return done({ tab });
  },
};

/** The kinds of Browser Requests by the name that the site uses. */
export const browserKinds: ReadonlyMap<string, BrowserKind> = new Map(
  (Object.keys(CARRY_OUTS) as BrowserRequestKind[]).map((name) => [name, kindOf(name)]),
);

/** The kinds that this computer reports to the site as supported. */
export const carriedOutBrowserKinds = () => [...browserKinds.keys()];

/**
 * The schema and the function are looked up by the same `name`, which is what justifies the cast.
 * As a function declaration this is hoisted, so the map above can already call it.
 */
function kindOf<Kind extends BrowserRequestKind>(name: Kind): BrowserKind {
  return async (rawArguments, context) => {
    const read = v.safeParse(BROWSER_REQUEST_ARGUMENTS[name], rawArguments);
    if (!read.success) throw new BadBrowserArguments(read.issues[0].message);
    return CARRY_OUTS[name](read.output as BrowserRequestInput<Kind>, context);
  };
}
