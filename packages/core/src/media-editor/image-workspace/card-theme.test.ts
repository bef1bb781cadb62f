/*
 * Checks how a card's theme id leads to settings and a theme, and how the same themes are listed
 * for choosing. The private themes in `own` and the site-wide ones in `gallery` are shared by all
 * tests, so changing either list affects several expectations. Site-wide ids go through
 * `siteWideThemeId`, which keeps them apart from private ones.
 */
import { expect, test } from 'vitest';
import { type GlobalTheme, newPrivateTheme, type StyleTheme } from '../theme/style-theme';
import { getThemeDefaults, siteWideThemeId, themeOfCard } from './card-theme';
import {
  groupByCategory,
  NO_THEME_PICK,
  pickedThemeValue,
  themePickOptions,
  themeSelectSections,
} from './theme-choices';

/**
 * The blank name of the second theme is deliberate: its option must get a substitute label.
 */
const own: StyleTheme[] = [
  { ...newPrivateTheme('a', '紙雕', 'paper'), aspectRatio: '4:3', quality: '2K', serverId: '7' },
  { ...newPrivateTheme('b', ' ', 'paper') },
];
const offered = (id: string, category?: string): GlobalTheme => ({
  id,
  name: id,
  description: `${id}的樣子`,
  prompt: `像${id}`,
  aspectRatio: '16:9',
  quality: '1K',
  coverUrl: null,
  categories: category ? [{ id: category, name: category }] : [],
});
/**
 * The theme without a category comes first and the two of `手繪` are separated, so the grouping has
 * to reorder them.
 */
const gallery = [offered('無'), offered('水彩', '手繪'), offered('商品', '攝影'), offered('鉛筆', '手繪')];

// The prefix alone decides `isGlobal`, even if no such theme is found. Site-wide themes have no
// model, so they get the default `first`.
test.each([
  ['a', { model: 'paper', aspectRatio: '4:3', quality: '2K', isGlobal: false }],
  [siteWideThemeId('水彩'), { model: 'first', aspectRatio: '16:9', quality: '1K', isGlobal: true }],
  [siteWideThemeId('gone'), { model: 'first', aspectRatio: '1:1', quality: '1K', isGlobal: true }],
  ['gone', { model: 'first', aspectRatio: '1:1', quality: '1K', isGlobal: false }],
])('a card takes over the settings of the theme %s', (id, defaults) => {
  expect(getThemeDefaults(id, own, gallery, 'first')).toEqual(defaults);
});

test('a card uses its theme, or none if the theme no longer exists', () => {
  const themeOf = (styleThemeId: string) => themeOfCard({ styleThemeId }, own, gallery);
  expect(themeOf('a')).toMatchObject({ serverId: '7', name: '紙雕' });
  expect(themeOf(siteWideThemeId('水彩'))).toMatchObject({ serverId: '水彩', prompt: '像水彩', images: [] });
  expect([themeOf(''), themeOf('gone')]).toEqual([null, null]);

  const options = themePickOptions(own, gallery);
  expect([pickedThemeValue('a', options), pickedThemeValue('gone', options)]).toEqual(['a', NO_THEME_PICK]);
});

test('the options are grouped by place, then by category, and those without a category come last', () => {
  expect(groupByCategory(gallery).map(({ themes }) => themes.map(({ id }) => id).join(' '))).toEqual([
    '水彩 鉛筆',
    '商品',
    '無',
  ]);
  expect(themePickOptions(own, gallery).map(({ label, group }) => `${group ?? ''}/${label}`)).toEqual([
    '/不套用主題',
    '私人/紙雕',
    '私人/未命名主題',
    '手繪/水彩',
    '手繪/鉛筆',
    '攝影/商品',
    '無主題分類/無',
  ]);
  // The untitled section holds the single row for using no theme, which is why one section remains
  // when both lists are empty.
  expect(themeSelectSections(own, gallery).map(({ title, rows }) => [title, rows.length])).toEqual([
    ['', 1],
    ['私人', 2],
    ['主題畫廊', 4],
  ]);
  expect(themeSelectSections([], [])).toHaveLength(1);
});
