import type { MediaAccess } from '../asset/asset';
import { DEFAULT_ASPECT_RATIO, DEFAULT_QUALITY } from '../media-editor-constants';
import { mediaGroups } from '../media-groups';
import type { ThemeRow } from './theme-endpoints';

/** "unsure" means that no response to the last save arrived, so that the site may have saved the theme. */
export type ThemeSyncStatus = 'idle' | 'syncing' | 'synced' | 'error' | 'unsure';

/** A theme with the settings for generating pictures (主題). */
export interface StyleTheme {
  /** A temporary id on this page. It does not change when the theme is saved. */
  id: string;
  /** Null until the theme has been saved. */
  serverId: string | null;
  name: string;
  prompt: string;
  /** New pictures that are not saved yet (暫存). */
  images: readonly File[];
  serverImages: ThemeRow['images'];
  model: string;
  aspectRatio: string;
  quality: string;
  syncStatus: ThemeSyncStatus;
  /** Whether there are unsaved changes. */
  isDirty: boolean;
  access: MediaAccess;
}

/** A theme that the site provides for everybody (全站主題). */
export interface GlobalTheme extends Pick<ThemeRow, 'id' | 'name' | 'description' | 'prompt' | 'categories'> {
  aspectRatio: string;
  quality: string;
  coverUrl: string | null;
}

export function styleThemeOf(row: ThemeRow, id: string, defaultModel: string): StyleTheme {
  return {
    id,
    serverId: row.id,
    name: row.name,
    prompt: row.prompt,
    images: [],
    serverImages: row.images,
    model: row.model || defaultModel,
    aspectRatio: row.aspect_ratio || DEFAULT_ASPECT_RATIO,
    quality: row.quality || DEFAULT_QUALITY,
    syncStatus: 'idle',
    isDirty: false,
    access: row.access,
  };
}

export function siteWideThemeOf(row: ThemeRow): GlobalTheme {
  const { id, name, description, prompt, categories } = row;
  return {
    id,
    name,
    description,
    prompt,
    categories,
    aspectRatio: row.aspect_ratio || DEFAULT_ASPECT_RATIO,
    quality: row.quality || DEFAULT_QUALITY,
    coverUrl: row.cover_url || null,
  };
}

export function newPrivateTheme(id: string, name: string, model: string): StyleTheme {
  return {
    id,
    serverId: null,
    name,
    prompt: '',
    images: [],
    serverImages: [],
    model,
    aspectRatio: DEFAULT_ASPECT_RATIO,
    quality: DEFAULT_QUALITY,
    syncStatus: 'idle',
    isDirty: true,
    access: { permissions: null, may_edit: true, is_owner: true, group: 'private', project: null },
  };
}

/** A new private theme with the unsaved text of a theme that a colleague has deleted or locked. */
export const ownThemeFrom = (theme: StyleTheme, id: string): StyleTheme => ({
  ...newPrivateTheme(id, theme.name, theme.model),
  prompt: theme.prompt,
  images: theme.images,
  aspectRatio: theme.aspectRatio,
  quality: theme.quality,
});

export interface ThemeGroup {
  key: string;
  title: string;
  themes: StyleTheme[];
}

export function themeGroups(themes: readonly StyleTheme[]): ThemeGroup[] {
  return mediaGroups(themes).map(({ items, ...group }) => ({ ...group, themes: items }));
}

/** Whether the theme can be dragged. Unsaved themes cannot, because the site does not know them. */
export const themeIsDraggable = ({ themes }: ThemeGroup, { serverId }: StyleTheme): boolean =>
  themes.length > 1 && serverId !== null;

export const firstListedTheme = (themes: readonly StyleTheme[]): StyleTheme | undefined =>
  themeGroups(themes)[0]?.themes[0];

export const UNNAMED_THEME = '未命名主題';

export const themeLabel = ({ name }: Pick<StyleTheme, 'name'>): string => name.trim() || UNNAMED_THEME;

/** Null for a theme that was never saved, because it has no permissions yet. */
export const themePermissionsAddress = ({ access }: StyleTheme): string | null => access.permissions;

export type ThemeSaveState = Exclude<ThemeSyncStatus, 'idle'> | 'unsaved';

/** Null for a theme that is saved and unchanged. */
export function themeSaveState({ syncStatus, isDirty }: StyleTheme): ThemeSaveState | null {
  // Text that was typed right after a save must not be shown as saved.
  if (isDirty && (syncStatus === 'idle' || syncStatus === 'synced')) return 'unsaved';
  return syncStatus === 'idle' ? null : syncStatus;
}

export const referencePicturesLabel = (count: number, most: number) => `參考圖片（${count} / ${most}）`;
