import { findBrokenOrder } from '@velmora/test-kit/site/every-order';
import { expect, test } from 'vitest';
import { createAssetSelectionStore } from '../media-editor/asset/asset-selection-store';
import { createAssetStore } from '../media-editor/asset/asset-store';
import { createAssetWork } from '../media-editor/asset/asset-work';
import { renameFavorite } from '../media-editor/favorite/favorite-changes';
import { loadFavorites } from '../media-editor/favorite/favorite-reads';
import { createFavoriteStore } from '../media-editor/favorite/favorite-store';

// The list is read meanwhile, and its response may come late.
test('a 蒐藏庫 keeps the name that it was given last', async () => {
  const found = await findBrokenOrder({
    upTo: 2,
    random: 400,
    fates: ['reach', 'answer', 'overtake', 'lose'],
    holds: (_, path) => path.includes('/favorites'),
    async open({ site, http, timers }) {
      site.tables.assetFavorites.put({
        id: 'ideas',
        ownerId: 'lin',
        name: '無',
        projectId: null,
        createdAt: site.ago(9),
      });
      const said: string[] = [];
      const work = createAssetWork({
        assets: createAssetStore({ setCount() {}, withFiles: true }),
        favorites: createFavoriteStore({ setCount() {}, withFiles: true }),
        selection: createAssetSelectionStore(),
        http,
        say: (words) => (said.push(words), () => {}),
        pictureWork: {} as never,
        fileUpload: {} as never,
        after: timers.after,
      });
      await loadFavorites(work);
      const shown = () => work.favorites.getState().favorites[0]!.name;
      let last = '無';
      const name = (words: string) => () => {
        if (shown() === words) return false;
        last = words;
        void renameFavorite(work, 'ideas', words);
      };
      return {
        steps: { 甲: name('甲'), 乙: name('乙'), read: () => void loadFavorites(work) },
        fault() {
          const stored = site.tables.assetFavorites.get('ideas')!.name;
          const isRight = shown() === stored && (stored === last || said.length > 0);
          return isRight ? null : { last, stored, shown: shown(), said };
        },
      };
    },
  });
  expect(found).toMatchObject({ order: null, fault: null });
});
