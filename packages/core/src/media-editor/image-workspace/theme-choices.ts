import type { PickerOption } from '../../form/picker-option';
import { type GlobalTheme, type StyleTheme, themeGroups, themeLabel } from '../theme/style-theme';
import { siteWideThemeId } from './card-theme';

/** The value of the option 「不套用主題」, because an empty value means that nothing is picked. */
export const NO_THEME_PICK = 'no-theme';
const NO_THEME_LABEL = '不套用主題';
export const THEME_GALLERY_TITLE = '主題畫廊';

export interface CategoryRun {
  category: GlobalTheme['categories'][number] | null;
  themes: GlobalTheme[];
}

/**
 * The site-wide themes grouped by their first category, in the order of the site. Those without a category come last.
 */
export function groupByCategory(themes: readonly GlobalTheme[]): CategoryRun[] {
  const runs = new Map<string | null, CategoryRun>();
  for (const theme of themes) {
    const category = theme.categories[0] ?? null;
    const run = runs.get(category?.id ?? null);
    if (run) run.themes.push(theme);
    else runs.set(category?.id ?? null, { category, themes: [theme] });
  }
  return [...runs.values()].sort((one, other) => Number(!one.category) - Number(!other.category));
}

/** The options of the select 「主題」. */
export function themePickOptions(
  themes: readonly StyleTheme[],
  siteWide: readonly GlobalTheme[],
): PickerOption[] {
  return [
    { value: NO_THEME_PICK, label: NO_THEME_LABEL },
    ...themeGroups(themes).flatMap((group) =>
      group.themes.map((theme) => ({
        value: theme.id,
        label: themeLabel(theme),
        group: group.title,
        groupKey: group.key,
      })),
    ),
    ...groupByCategory(siteWide).flatMap(({ category, themes: run }) =>
      run.map(({ id, name }) => ({
        value: siteWideThemeId(id),
        label: name,
        group: category?.name ?? '無主題分類',
        groupKey: `category:${category?.id ?? 'none'}`,
      })),
    ),
  ];
}

/** If the theme of a card was deleted, the select shows 「不套用主題」. */
export function pickedThemeValue(styleThemeId: string, options: readonly PickerOption[]): string {
  return options.some(({ value }) => value === styleThemeId) ? styleThemeId : NO_THEME_PICK;
}

export interface ThemeSelectSection {
  key: string;
  title: string;
  rows: ThemeSelectRow[];
}

export interface ThemeSelectRow {
  /** The `styleThemeId` for a new card with this theme. */
  value: string;
  label: string;
  description: string;
}

/** The sections of the dialog 選擇主題. */
export function themeSelectSections(
  themes: readonly StyleTheme[],
  siteWide: readonly GlobalTheme[],
): ThemeSelectSection[] {
  const none = { value: '', label: NO_THEME_LABEL, description: '使用預設設定生成圖片' };
  const own = themeGroups(themes).map((group) => ({
    key: group.key,
    title: group.title,
    rows: group.themes.map((theme) => ({
      value: theme.id,
      label: themeLabel(theme),
      description: '',
    })),
  }));
  const gallery = siteWide.map(({ id, name, description }) => ({
    value: siteWideThemeId(id),
    label: name,
    description,
  }));
  return [
    { key: 'none', title: '', rows: [none] },
    ...own,
    ...(gallery.length > 0 ? [{ key: 'gallery', title: THEME_GALLERY_TITLE, rows: gallery }] : []),
  ];
}
