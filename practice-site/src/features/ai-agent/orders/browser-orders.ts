/*
 * Lets a person's message make the agent open a web page and read it out, or open one and hand the
 * browser to the person. Both orders begin with `open`, which returns the tab that the next step
 * works on. Steps in a page go through `use` of `browserOf`, which finds the conversation's
 * computer, attaches a request for approval where a website needs one, and sends the step. Without
 * an address, a page served by the site itself is opened.
 */
import { websiteOf } from '@velmora/core/browser-request/website-of';
import { cutText } from '@velmora/core/text/cut-text';
import { isWebAddress } from '@velmora/core/text/is-web-address';
import * as v from 'valibot';
import { openRoute } from '../../../kit/serve';
import { sitePage } from '../../../shared/site-page';
import type { BrowserStep } from '../../computer/computer-ask';
import { JobFailure } from '../work/job-failure';
import type { Work } from '../work/work';
import { code, codeBlock } from './markdown';
import { matching, oneStepTask, type Order } from './order';
import { resultOf } from './result-of';

const PRACTICE_PAGE_PATH = '/practice-page';
const MOST_READ_CHARACTERS = 4_000;

const openedPageShape = v.object({ tab: v.string(), url: v.string(), title: v.string() });
const pageTextShape = v.object({ text: v.string() });

/** The page that the agent opens when it is given no address. */
export const practicePageRoute = openRoute('GET', PRACTICE_PAGE_PATH, () =>
  sitePage('港邊書店・本週活動', '<p>週六下午兩點：海港散文讀書會。</p><p>週日上午十點：親子手作書籤。</p>'),
);

export const browserOrders: Order[] = [
  {
    example: '開啟網頁',
    does: '用內建瀏覽器開啟網頁並讀出內容；後面可以接網址',
    read: matching(/^開啟(?:網頁(?:[\s:：]+(\S+)|。)?|[\s:：]*(https?:\/\/\S+))$/, (named, bare) =>
      oneStepTask('開啟網頁', (work) => openAndRead(work, named || bare)),
    ),
  },
  {
    example: '讓我接手瀏覽器',
    does: '開啟網頁後把瀏覽器交給你，等你做完',
    read: matching(/^讓我接手瀏覽器(?:[\s:：]+(\S+)|。)?$/, (address) =>
      oneStepTask('接手瀏覽器', (work) => handOver(work, address)),
    ),
  },
];

async function openAndRead(work: Work, address: string): Promise<void> {
  // One browser object serves both steps because it remembers the approved websites. With a second
  // object, reading could ask again about the website that was just approved for opening.
  const browser = browserOf(work);
  const { tab, url, title } = await open(work, browser, address);
  // A page may have led to another website. The person is then asked about that one too.
  const step = { kind: 'read_text', arguments: { tab, site: websiteOf(url) ?? undefined } } as const;
  const { text } = resultOf(await browser.use(step, '讀取網頁', url), pageTextShape);
  await work.say(`${code(title || url)} 上寫著：`);
  await work.say(codeBlock(cutText(text, MOST_READ_CHARACTERS, '…')));
}

async function handOver(work: Work, address: string): Promise<void> {
  const { tab } = await open(work, browserOf(work), address);
  // The step itself does nothing but return the tab; what matters is the approval, which names the
  // tab to take over. Any outcome other than `done` gets the second answer below.
  const { outcome } = await work.useTool(
    {
      name: 'hand_over_browser',
      label: '請你接手瀏覽器',
      approval: { takeover: true, browser_tab_id: tab, reason: '請在瀏覽器視窗裡操作，做完再回來告訴我。' },
    },
    () => ({ outcome: 'done', result: { tab } }),
  );
  await work.say(outcome === 'done' ? '謝謝，瀏覽器我收回來了。' : '好，那就不做了。');
}

async function open(work: Work, browser: Browser, address: string) {
  const typed = address || work.site.address + PRACTICE_PAGE_PATH;
  const url = typed.includes('://') ? typed : `https://${typed}`;
  await work.say(`我來開啟 ${code(url)}。`);
  // Stands before the browser is used, so that an unsuitable address fails here and is not sent to
  // the computer.
  if (!isWebAddress(url) || !websiteOf(url)) throw new JobFailure('只能開啟 http 或 https 的網址。');
  return resultOf(await browser.use({ kind: 'open', arguments: { url } }, '開啟網頁', url), openedPageShape);
}

type Browser = ReturnType<typeof browserOf>;

/** The conversation's browser for one job. It asks about each website once, unless the person allows it for good. */
export function browserOf(work: Work) {
  const { site, personId, conversationId, signal } = work;
  // These approvals last as long as this object. Lasting ones are rows in `siteAllowances`, which
  // `use` looks up for a website not yet in this set.
  const approved = new Set<string>();

  return {
    use(step: BrowserStep, label: string, url: string) {
      const computerId = work.conversation().browser_computer_id;
      if (!computerId)
        throw new JobFailure('這段對話還沒有可以使用瀏覽器的電腦。請在瀏覽器選單選這台電腦，再說一次。');

      const website = websiteOf(url);
      const asks =
        website && !approved.has(website) && !site.tables.siteAllowances.find({ personId, site: website });
      const approval = asks ? { site: website, reason: `用內建瀏覽器使用 ${website}` } : undefined;
      return work.useTool(
        { name: `browser_${step.kind}`, label, subject: url, arguments: step.arguments, approval },
        () => {
          // Added inside the function handed to `useTool`, not when the approval is put together,
          // so that a website does not count as approved just because the question was asked.
          if (website) approved.add(website);
          return site.services.computers.ask({ ...step, computerId, conversationId, signal });
        },
      );
    },
  };
}
