import type { Seed } from '../../kit/feature';
import type { Site } from '../../kit/site';
import { KEY_KIND } from './options';
import { drawnPicture } from './pictures/drawn-picture';
import { type ThemeContent, themeRights } from './themes/theme-kind';
import { SEEDED_PROJECTS } from '../people/seeded-projects';

const DRAW = { model: 'practice-draw', aspectRatio: '1:1', quality: '1K' };

/** Themes of each place, one of them site-wide and with a cover, and a key that can pay for a make. */
export const mediaEditorSeed: Seed = {
  plant(site) {
    const { tables } = site;
    const add = (id: string, ownerId: string, projectId: string | null, theme: Partial<ThemeContent>) => {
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
    themeRights.lists.set(site, 'theme-atrium', [
      { kind: 'project_members', id: SEEDED_PROJECTS.atrium, words: ['edit'] },
    ]);

    const gallery = [
      ['theme-watercolour', '水彩', '顏色會暈開的薄水彩', '手繪'],
      ['theme-product', '商品照', '乾淨的背景和柔和的燈光', '攝影'],
    ] as const;
    for (const [id, name, description, category] of gallery) {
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

function pictureOf({ files }: Site, words: string): string {
  const { content } = drawnPicture({
    ...DRAW,
    words,
    format: 'jpeg',
    isTransparent: false,
  });
  return files.put(content, { name: `${words}.jpg`, type: 'image/jpeg' }).id;
}
