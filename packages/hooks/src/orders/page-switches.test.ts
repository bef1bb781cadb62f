import { savePageSettings } from '@velmora/core/document/page-requests';
import { openHandTree } from '@velmora/test-kit/document/hand-tree';
import { ME, treeRow } from '@velmora/test-kit/document/page-records';
import { findBrokenOrder } from '@velmora/test-kit/site/every-order';
import { expect, test } from 'vitest';
// This feature declares the type of its service.
import type {} from '../../../../practice-site/src/features/document/feature';
import { createPageActionsStore } from '../document/actions/page-actions-store';

// The rows of the site reach the device late, each at the step `sync`.
test('最愛, 鎖定 and 寬版模式 of a document stay as they were pressed last', async () => {
  const found = await findBrokenOrder({
    upTo: 3,
    random: 150,
    async open({ site, http, elsewhere, timers }) {
      const { document_pages: pages, document_page_favorites: favorites } = site.tables;
      const id = site.services.pages.make({ personId: 'lin', title: '估價' });
      const rowNow = () =>
        treeRow(id, { ...pages.get(id)!, user_id: ME, owner_id: ME, root_id: null, share_root_id: null });
      const snapshotNow = () => ({
        row: rowNow(),
        favoritePageIds: favorites.where({ page_id: id }).map(() => id),
      });
      const { tree, sync } = await openHandTree([rowNow()]);
      const late: ReturnType<typeof snapshotNow>[] = [];
      const stops = [pages, favorites].map((table) => table.onChange(() => void late.push(snapshotNow())));
      const said: string[] = [];
      const page = () => tree.getState().pages[0]!;
      const actions = createPageActionsStore({
        http,
        page: page(),
        notify: (words: string) => void said.push(words),
        tree,
        marks: { isMarked: async () => false, setMarked: async () => {} },
        followUps: () => ({}) as never,
        timers,
      } as never).getState;
      const syncNext = () => {
        const next = late.shift();
        if (!next) return false;
        sync([next.row], { favoritePageIds: next.favoritePageIds });
        const { wide_mode: wideMode, small_text: smallText, updated_at: updatedAt } = page();
        actions().followRow({ wideMode, smallText, updatedAt });
      };
      const shown = () => ({ favorite: page().is_favorite, locked: page().locked, wide: actions().wideMode });
      const last = { ...shown() };
      return {
        steps: {
          favorite() {
            last.favorite = !shown().favorite;
            void actions().toggleFavorite();
          },
          lock() {
            last.locked = !shown().locked;
            void actions().toggleLock();
          },
          wide() {
            last.wide = !shown().wide;
            void actions().toggleWideMode();
          },
          sync: syncNext,
          colleague: () => savePageSettings(elsewhere, id, { small_text: true }),
        },
        async fault() {
          while (late.length > 0) syncNext();
          await timers.pass(10_000);
          stops.forEach((stop) => stop());
          const { row, favoritePageIds } = snapshotNow();
          const settings = JSON.parse(row.settings ?? '{}') as Record<string, unknown>;
          const stored = {
            favorite: favoritePageIds.length > 0,
            locked: Boolean(settings['locked']),
            wide: Boolean(settings['wide_mode']),
          };
          const isRight = new Set([last, stored, shown()].map((each) => JSON.stringify(each))).size === 1;
          return isRight || said.some((words) => words.startsWith('無法'))
            ? null
            : { last, stored, shown: shown() };
        },
      };
    },
  });
  expect(found).toMatchObject({ order: null, fault: null });
});
