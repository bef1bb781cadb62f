/*
 * Fills a new site with two favourites and eight sample assets. The assets go through
 * `services.assets.make`, as uploads do, so their bytes are stored and their kinds determined in
 * the same way. The favourites are written straight to their table, and one of them is shared with
 * a project.
 */
import type { Seed } from '../../kit/feature';
import { ALL_MEMBERS_KIND } from '../../shared/permission/grantees';
import { SEEDED_PROJECTS } from '../people/seeded-projects';
import type { NewAsset } from './assets';
import { favoriteRights } from './favorite-rights';
import { landscapePng, pdfOf } from './sample-files';

/** A few pictures and files of each group, so that no picker is empty. */
export const assetsSeed: Seed = {
  plant(site) {
    const { tables, services, ago } = site;
    const favorite = { projectId: null, createdAt: ago(60 * 24 * 9) };
    tables.assetFavorites.put({ ...favorite, id: 'favorite-ideas', ownerId: 'lin', name: '靈感' });
    tables.assetFavorites.put({
      ...favorite,
      id: 'favorite-site',
      ownerId: 'chen',
      name: '現場照片',
      projectId: SEEDED_PROJECTS.atrium,
    });
    // Gives all members of the project named in the favourite's row the right to edit, the same
    // word that `starting` holds in `favoriteRights`.
    favoriteRights.lists.set(site, 'favorite-site', [
      { kind: ALL_MEMBERS_KIND, id: SEEDED_PROJECTS.atrium, words: ['edit'] },
    ]);

    // Each sample gets a time of its own: `ago(30)` for the first, `ago(200)` for the second,
    // `ago(1220)` for the eighth. `make` uses it for `updatedAt` too.
    for (const [at, asset] of samples().entries())
      services.assets.make({ ...asset, createdAt: ago(30 + at * 170) });
  },
};

/**
 * This is a function, so the pictures are drawn only when the data is planted. No sample states
 * its kind: the PNGs become images, the PDF and the texts files. A `favoriteId` here must match an
 * id that `plant` stores.
 */
const samples = (): NewAsset[] => [
  {
    id: 'asset-dawn',
    ownerId: 'lin',
    name: '清晨的山.png',
    prompt: '清晨的山',
    content: landscapePng([176, 208, 232], [40, 84, 92], 1),
  },
  { id: 'asset-quote', ownerId: 'lin', name: '木作報價單.pdf', content: pdfOf('Quotation: woodwork') },
  {
    id: 'asset-dusk',
    ownerId: 'lin',
    name: '黃昏的海岸.png',
    prompt: '黃昏的海岸',
    favoriteId: 'favorite-ideas',
    content: landscapePng([244, 178, 132], [92, 52, 88], 2),
  },
  {
    id: 'asset-tea',
    ownerId: 'lin',
    name: '茶園.png',
    prompt: '茶園',
    isPermanent: false,
    content: landscapePng([214, 230, 196], [52, 104, 58], 3),
  },
  {
    id: 'asset-shipments',
    ownerId: 'lin',
    name: '九月出貨.csv',
    content: '日期,物流,金額\n9/1,黑熊物流,1280\n9/2,海鷗快遞,860\n',
  },
  {
    id: 'asset-dunes',
    ownerId: 'chen',
    name: '沙丘.png',
    prompt: '沙丘',
    favoriteId: 'favorite-site',
    content: landscapePng([240, 220, 176], [168, 104, 52], 4),
  },
  {
    id: 'asset-notes',
    ownerId: 'chen',
    name: '會議記錄.txt',
    content: '十月第一週：確認中庭的鋪面與排水。\n',
  },
  {
    id: 'asset-night',
    ownerId: null,
    name: '夜色.png',
    prompt: '夜色',
    content: landscapePng([72, 84, 136], [16, 20, 44], 5),
  },
];
