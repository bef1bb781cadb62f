/*
 * Plants the practice data of the media editor. Theme, favourite and key rows go straight into
 * their tables, the clip and the shared picture go through the asset service, and the pictures of
 * themes go into the file store, so that a theme holds only their ids. An access list is set after
 * the row it belongs to.
 */
import type { Seed } from '../../kit/feature';
import type { Site } from '../../kit/site';
import { favoriteRights } from '../asset/favorite-rights';
import { drawnClip } from './clips/drawn-clip';
import { KEY_KIND } from './options';
import { drawnPicture } from './pictures/drawn-picture';
import { type ThemeContent, themeRights } from './themes/theme-kind';
import { SEEDED_PROJECTS } from '../people/seeded-projects';

/**
 * Serves both as the defaults of a seeded theme and as the settings for drawing. 1:1 at 1K gives
 * 128 by 128 blocks, which is 1024 by 1024 pixels.
 */
const DRAW = { model: 'practice-draw', aspectRatio: '1:1', quality: '1K' };

/**
 * Themes of each place, two of them site-wide and with covers, a clip, a shared 蒐藏庫, and a key that can pay in place of
 * points.
 */
export const mediaEditorSeed: Seed = {
  plant(site) {
    const { tables, services, ago } = site;
    const add = (id: string, ownerId: string, projectId: string | null, theme: Partial<ThemeContent>) => {
      // Later spreads win: theme-paper replaces the 1:1 of DRAW with 4:3, while theme-print keeps
      // it.
      const content = { name: '', description: '', prompt: '', images: [], ...DRAW, ...theme };
      tables.imageThemes.put({ ...content, id, ownerId, projectId, createdAt: site.time() });
    };
    add('theme-paper', 'lin', null, {
      name: '紙雕',
      prompt: '一層一層剪下來的色紙，邊緣有淡淡的影子',
      aspectRatio: '4:3',
    });
    add('theme-print', 'lin', null, {
      name: '版畫',
      prompt: '兩個顏色的木刻版畫，線條粗，留白多',
      images: [pictureOf(site, '版畫')],
    });
    add('theme-atrium', 'chen', SEEDED_PROJECTS.atrium, {
      name: '中庭的光',
      prompt: '下午三點的陽光，綠色植物，清水模',
    });
    // The row was put straight into the table, so its list is set here. The members of the project
    // that holds the theme may edit it.
    themeRights.lists.set(site, 'theme-atrium', [
      { kind: 'project_members', id: SEEDED_PROJECTS.atrium, words: ['edit'] },
    ]);

    const gallery = [
      ['theme-watercolour', '水彩', '顏色會暈開的薄水彩', '手繪'],
      ['theme-product', '商品照', '乾淨的背景和柔和的燈光', '攝影'],
    ] as const;
    for (const [id, name, description, category] of gallery) {
      // The description is used as the prompt too, and the name of the category is also its id.
      tables.siteWideThemes.put({
        ...DRAW,
        id,
        name,
        description,
        prompt: description,
        images: [],
        coverFileId: pictureOf(site, name),
        categories: [{ id: category, name: category }],
      });
    }

    const clip = { words: '河邊的早晨', aspectRatio: '16:9', seconds: 5 };
    services.assets.make({
      id: 'asset-river',
      ownerId: 'lin',
      name: '河邊的早晨.mp4',
      prompt: clip.words,
      source: 'ai',
      content: drawnClip(clip),
      createdAt: ago(90),
    });
    tables.assetFavorites.put({
      id: 'favorite-moods',
      ownerId: 'chen',
      name: '情緒板',
      projectId: null,
      createdAt: ago(60 * 24 * 5),
    });
    favoriteRights.lists.set(site, 'favorite-moods', [{ kind: 'user', id: 'lin', words: ['view'] }]);
    // The favoriteId puts the picture into the collection above, whose list lets lin view it.
    services.assets.make({
      id: 'asset-harbour',
      ownerId: 'chen',
      name: '港口.jpg',
      prompt: '港口',
      favoriteId: 'favorite-moods',
      content: pictureContent('港口'),
      createdAt: ago(60 * 24 * 4),
    });

    // A key pays only if its kind equals the credential kind of the model, so the type comes from
    // the options and is not written out here.
    tables.credentials.put({
      id: 'key-pictures',
      ownerId: 'lin',
      projectId: null,
      name: '我的繪圖金鑰',
      type: KEY_KIND,
      data: { key: 'practice' },
    });
  },
};

/**
 * The name and type say JPEG and must agree with the format that pictureContent asks for. Each
 * call puts a file, also when the bytes were cached.
 */
const pictureOf = ({ files }: Site, words: string): string =>
  files.put(pictureContent(words), { name: `${words}.jpg`, type: 'image/jpeg' }).id;

/**
 * The pictures are cached, because every new site has the same ones, and drawing them takes longer than storing
 * everything else.
 */
const drawn = new Map<string, Buffer>();

function pictureContent(words: string): Buffer {
  // The words alone can be the key because every other setting is fixed. If one of them came to
  // vary, it would have to join the key. Callers share one Buffer, so nobody may change it in
  // place.
  const content =
    drawn.get(words) ?? drawnPicture({ ...DRAW, words, format: 'jpeg', isTransparent: false }).content;
  drawn.set(words, content);
  return content;
}
