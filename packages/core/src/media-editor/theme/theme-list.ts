import { ownThemeFrom, type StyleTheme, styleThemeOf, themeGroups } from './style-theme';
import type { ThemeRow } from './theme-endpoints';

/** What a read of the themes found on the page when it began. */
export interface ThemeReadStart {
  /** The themes that the site had then, by their id on this page. Only these can be gone from it. */
  saved: ReadonlySet<string>;
}

export const themeReadStart = (themes: readonly StyleTheme[]): ThemeReadStart => ({
  saved: new Set(themes.flatMap(({ id, serverId }) => (serverId === null ? [] : [id]))),
});

export interface ThemesReadAgain {
  listed: readonly StyleTheme[];
  rows: readonly ThemeRow[];
  start: ThemeReadStart;
  /** Whether the page knows more of a theme than the read does. */
  isNewer(theme: StyleTheme): boolean;
  defaultModel: string;
  makeId(): string;
}

/**
 * The list in the order of the site. A theme keeps its id on this page, by which cards name it, and its unsaved changes.
 * One that the site did not have yet stays on top.
 */
export function themesReadAgain({
  listed,
  rows,
  start,
  isNewer,
  defaultModel,
  makeId,
}: ThemesReadAgain): StyleTheme[] {
  const rowIds = new Set(rows.map(({ id }) => id));
  const unread = listed.filter(
    ({ id, serverId }) => !start.saved.has(id) && (serverId === null || !rowIds.has(serverId)),
  );
  const read = rows.map((row) => {
    const theme = listed.find(({ serverId }) => serverId === row.id);
    if (theme && row.access.may_edit && isNewer(theme)) return { ...theme, access: row.access };
    return styleThemeOf(row, theme?.id ?? makeId(), defaultModel);
  });
  return [...unread, ...ownThemesFrom(listed, rows, start, makeId), ...read];
}

/** The unsaved words of themes that the site no longer takes. */
function ownThemesFrom(
  listed: readonly StyleTheme[],
  rows: readonly ThemeRow[],
  start: ThemeReadStart,
  makeId: () => string,
): StyleTheme[] {
  return listed.flatMap((theme) => {
    if (!theme.isDirty || !start.saved.has(theme.id)) return [];
    const row = rows.find(({ id }) => id === theme.serverId);
    // The focus and the cards stay with a theme whose row is gone.
    if (!row) return [ownThemeFrom(theme, theme.id)];
    return row.access.may_edit ? [] : [ownThemeFrom(theme, makeId())];
  });
}

/** The list after a window changed who may do what. */
export function themesAfterAccessRead(
  themes: readonly StyleTheme[],
  rows: readonly ThemeRow[],
  start: ThemeReadStart,
  defaultModel: string,
  makeId: () => string,
): StyleTheme[] {
  const known = themes.flatMap((theme) => {
    const row = rows.find(({ id }) => id === theme.serverId);
    if (!row) return start.saved.has(theme.id) ? [] : [theme];
    if (!row.access.may_edit) return [styleThemeOf(row, theme.id, defaultModel)];
    return [{ ...theme, access: row.access }];
  });
  return [...ownThemesFrom(themes, rows, start, makeId), ...known];
}

/**
 * The list after a drag in one group, whose themes `ids` names from top to bottom. They take the places that the group
 * held in the whole list. Null when `ids` is no group.
 */
export function themesInGroupOrder(
  themes: readonly StyleTheme[],
  ids: readonly string[],
): { themes: StyleTheme[]; moved: StyleTheme[] } | null {
  const group = themeGroups(themes).find(
    (each) => each.themes.length === ids.length && each.themes.every(({ id }) => ids.includes(id)),
  );
  if (!group) return null;
  const moved = ids.flatMap((id) => group.themes.filter((theme) => theme.id === id));
  const left = moved.values();
  return {
    moved,
    themes: themes.map((theme) => (group.themes.includes(theme) ? left.next().value! : theme)),
  };
}
