import { createPage, renamePage } from '@velmora/core/document/page-requests';
import { createUnsavedWork } from '@velmora/core/workspace/unsaved-work';
import { findBrokenOrder } from '@velmora/test-kit/site/every-order';
import { expect, test } from 'vitest';
// This feature declares the types of its tables.
import type {} from '../../../../practice-site/src/features/document/feature';
import { pageTitleOf, type PageTitleParts, type PageTitles } from '../document/title/page-title-store';
import { createBackgroundSender } from '../live-body/background-sender';

const SYNC_TAKES_MS = 2000;

// The rows of the site reach the device late, or at the step `sync`. `again` closes the page and opens it. `erase` empties
// the title and leaves its box.
test('a document has the title that was typed last', async () => {
  const found = await findBrokenOrder({
    failedOnce: [
      '乙, pause, answer, 甲, again, answer, sync, 甲, 乙',
      '甲, again, 乙, pause, 甲, again',
      '乙, pause, 甲, again, 乙, 甲, again',
      '乙, colleague, answer, colleague, 甲, 乙, sync',
    ],
    upTo: 3,
    random: 300,
    longest: 14,
    async open({ site, http, elsewhere, timers, pass }) {
      const { id } = await createPage(elsewhere, async () => null);
      await renamePage(elsewhere, id, '無');
      await timers.pass(2000);
      const pages = site.tables.document_pages;
      let row = { ...pages.get(id)! };
      const late: (typeof row)[] = [];
      const stop = pages.onChange((change) => {
        if (change.id !== id || !change.row) return;
        const changed = { ...change.row };
        late.push(changed);
        timers.after(SYNC_TAKES_MS, () => late.includes(changed) && sync());
      });
      const lost: string[] = [];
      const titles: PageTitles = new Map();
      const backgroundSender = createBackgroundSender({
        unsavedWork: createUnsavedWork(),
        signOutHasBegun: () => false,
        timers,
      });
      const openPage = () => {
        const parts: PageTitleParts = {
          pageId: id,
          timers,
          titles,
          backgroundSender,
          rename: (pageId, title) => renamePage(http, pageId, title),
          savedTitle: () => row.title ?? '',
          onRenamed: (title, _, at) => void (row = { ...row, title, ...(at && { updated_at: at }) }),
          onTitleLost: (_, title) => void lost.push(title),
        };
        const { getState } = pageTitleOf(parts);
        getState().opened(parts);
        getState().followRow(row.title ?? '', row.updated_at ?? null);
        return getState;
      };
      let page = openPage();
      let last: string | null = '無';
      let colleagueTitles = 0;
      const type = (words: string) => () => {
        if (page().draft === words) return false;
        last = words;
        page().edited(words);
      };
      const sync = () => {
        if (late.length === 0) return false;
        row = late.shift()!;
        page().followRow(row.title ?? '', row.updated_at ?? null);
      };
      return {
        steps: {
          甲: type('甲'),
          乙: type('乙'),
          erase() {
            page().edited('');
            page().left();
            // It depends on the pause whether the site got what was there before.
            last = null;
          },
          sync,
          again() {
            page().closed();
            page = openPage();
          },
          // The site stores whole seconds. Within one, nobody can tell whose title is the newer one.
          async colleague() {
            await pass(1000);
            await renamePage(elsewhere, id, `別 ${++colleagueTitles}`);
            await pass(1000);
          },
        },
        fault() {
          stop();
          const [stored, shown] = [pages.get(id)!.title, page().draft];
          const isRight = shown === stored && (colleagueTitles > 0 || last === null || stored === last);
          return isRight || lost.length > 0 || page().renameFailure ? null : { last, stored, shown };
        },
      };
    },
  });
  expect(found).toMatchObject({ order: null, fault: null });
});
