/*
 * Lets the agent append text to a page that the person names by title. The order is split into
 * sentences, and these are written one at a time after a wait for the page to be opened. A page
 * that the person cannot read is reported as not found.
 */
import { documentPathOf } from '@velmora/core/document/page-address';
import { code } from '../ai-agent/orders/markdown';
import { matching, type Order } from '../ai-agent/orders/order';
import type { Work } from '../ai-agent/work/work';
import { pageChannelName } from '@velmora/core/document/page-channel';
import { readablePagesOf } from './openable-pages';
import { pageRights } from './page-rights';
import { isLive, isLocked, type PageRow } from './page-row';

const WAIT_FOR_A_READER_SECONDS = 15;
const SENTENCE_PAUSE_MS = 2000;

export const writeOrder: Order = {
  example: '寫進「開店與關店」：雨天先把傘架推到門口。地墊每兩小時換一次。',
  does: `等你打開那份文件（最多 ${WAIT_FOR_A_READER_SECONDS} 秒），再一句一句寫到最後面`,
  read: matching(/^寫進\s*「(.+?)」[\s:：]*(\S.*)$/s, (title, text) => ({
    title: '寫進文件',
    // 「先澆水。再施肥！」 becomes 「先澆水。」 and 「再施肥！」. Text of nothing but end marks has no match and is
    // written whole.
    run: (work) => write(work, title, text.match(/[^。！？\n]+[。！？]*/g) ?? [text]),
  })),
};

async function write(work: Work, title: string, sentences: string[]): Promise<void> {
  const { site, personId } = work;
  const page = readablePagesOf(site, personId).find((each) => isLive(each) && each.title === title);
  if (!page) return work.say(`找不到叫做 ${code(title)} 的文件。`);
  const isWritable = (row: PageRow | undefined) =>
    !!row && isLive(row) && !isLocked(row) && pageRights.may(site, personId, row.id, 'edit');

  const tool = { name: 'append_to_page', label: '寫入文件', subject: title, arguments: { title, sentences } };
  const { outcome } = await work.useTool(tool, async () => {
    await waitForAReader(work, page.id);
    for (const sentence of sentences) {
      await work.pause(SENTENCE_PAUSE_MS);
      // The row is read again for each sentence, because the page may be locked, put away or
      // unshared during a pause. Sentences already written stay.
      if (!isWritable(site.tables.document_pages.get(page.id)))
        return { outcome: 'refused', reason: 'denied' };
      site.services.pages.append(page.id, [sentence.trim()]);
    }
    return { outcome: 'done', result: { page_id: page.id } };
  });
  await work.say(
    outcome === 'done'
      ? `寫進 ${code(title)} 了。[開啟文件](${documentPathOf({ id: page.id })})`
      : '這份文件已鎖定，或是你不能編輯它。',
  );
}

/** The writer's caret shows only in a window that has the page open, so the person gets time to open it. */
async function waitForAReader(work: Work, pageId: string): Promise<void> {
  const isOpen = () => work.site.live.channels().includes(`presence-${pageChannelName(pageId)}`);
  // Checks once a second and returns after 15 rounds at the latest. The writing then starts even
  // if nobody has opened the page.
  for (let waited = 0; waited < WAIT_FOR_A_READER_SECONDS && !isOpen(); waited++) await work.pause(1000);
}
