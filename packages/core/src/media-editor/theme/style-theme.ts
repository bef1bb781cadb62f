import type { MediaAccess } from '../asset/asset';
import { DEFAULT_ASPECT_RATIO, DEFAULT_QUALITY } from '../media-editor-constants';
import { mediaGroups } from '../media-groups';
import type { ThemeRow } from './theme-endpoints';

export type ThemeSyncStatus = 'idle' | 'syncing' | 'synced' | 'error';

/** A saved way of making pictures (主題), as the page holds it. */
export interface StyleTheme {
  /** Made on this page, and kept for as long as the theme is listed. */
  id: string;
  /** Null until the theme was saved once. */
  serverId: string | null;
  name: string;
  prompt: string;
  /** Picked since the last save, and not yet sent (暫存). */
  images: readonly File[];
  serverImages: ThemeRow['images'];
  model: string;
  aspectRatio: string;
  quality: string;
  syncStatus: ThemeSyncStatus;
  /** Holds a change that waits to be saved. */
  isDirty: boolean;
  access: MediaAccess;
}

/** A theme that the site offers to everybody (全站主題). */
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

/** What somebody still wrote in a theme that a colleague has deleted or locked. It goes on as a theme of their own. */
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

/** The site orders only what it holds. */
export const themeIsDraggable = ({ themes }: ThemeGroup, { serverId }: StyleTheme): boolean =>
  themes.length > 1 && serverId !== null;

export const firstListedTheme = (themes: readonly StyleTheme[]): StyleTheme | undefined =>
  themeGroups(themes)[0]?.themes[0];

export const UNNAMED_THEME = '未命名主題';

export const themeLabel = ({ name }: Pick<StyleTheme, 'name'>): string => name.trim() || UNNAMED_THEME;

/** A theme that was never saved has no permissions yet. */
export const themePermissionsAddress = ({ access }: StyleTheme): string | null => access.permissions;

export type ThemeSaveState = 'syncing' | 'synced' | 'error' | 'unsaved';

/** Null for a theme that is saved and unchanged. */
export function themeSaveState({ syncStatus, isDirty }: StyleTheme): ThemeSaveState | null {
  // Words typed just after a save must not stand beside "saved".
  if (isDirty && syncStatus !== 'syncing' && syncStatus !== 'error') return 'unsaved';
  return syncStatus === 'idle' ? null : syncStatus;
}

export const referencePicturesLabel = (count: number, most: number) => `參考圖片（${count} / ${most}）`;
