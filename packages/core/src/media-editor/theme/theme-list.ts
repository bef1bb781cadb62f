import { ownThemeFrom, type StyleTheme, styleThemeOf, themeGroups } from './style-theme';
import type { ThemeRow } from './theme-endpoints';

/** The state of the page when reading the themes began. */
export interface ThemeReadStart {
  /** The temporary ids of the themes that were saved at that time. Only these can have been deleted from the site. */
  saved: ReadonlySet<string>;
}

export const themeReadStart = (themes: readonly StyleTheme[]): ThemeReadStart => ({
  saved: new Set(themes.flatMap(({ id, serverId }) => (serverId === null ? [] : [id]))),
});

export interface ThemesAfterRead {
  /** The themes that the page shows. */
  listed: readonly StyleTheme[];
  rows: readonly ThemeRow[];
  start: ThemeReadStart;
  /** Whether the theme was changed here after the read began, so that the read is out of date for it. */
  isNewer(theme: StyleTheme): boolean;
  defaultModel: string;
  makeId(): string;
}

/**
 * The list in the site's order. Themes keep their temporary ids, by which cards refer to them, and their unsaved
 * changes. Themes that are not saved yet stay at the top.
 */
export function themesAfterRead({
  listed,
  rows,
  start,
  isNewer,
  defaultModel,
  makeId,
}: ThemesAfterRead): StyleTheme[] {
  const rowIds = new Set(rows.map(({ id }) => id));
  const newThemes = listed.filter(
    ({ id, serverId }) => !start.saved.has(id) && (serverId === null || !rowIds.has(serverId)),
  );
  const read = rows.map((row) => {
    const theme = listed.find(({ serverId }) => serverId === row.id);
    if (theme && row.access.may_edit && isNewer(theme)) return { ...theme, access: row.access };
    return styleThemeOf(row, theme?.id ?? makeId(), defaultModel);
  });
  return [...newThemes, ...ownThemesFrom(listed, rows, start, makeId), ...read];
}

/** New private themes for the unsaved text of themes that can no longer be saved. */
function ownThemesFrom(
  listed: readonly StyleTheme[],
  rows: readonly ThemeRow[],
  start: ThemeReadStart,
  makeId: () => string,
): StyleTheme[] {
  return listed.flatMap((theme) => {
    if (!theme.isDirty || !start.saved.has(theme.id)) return [];
    const row = rows.find(({ id }) => id === theme.serverId);
    // The new theme takes over the id of a deleted one, so that the focus and the cards stay with it.
    if (!row) return [ownThemeFrom(theme, theme.id)];
    return row.access.may_edit ? [] : [ownThemeFrom(theme, makeId())];
  });
}

/**
 * The list after the permissions were read again. Themes that the person may still edit keep everything else, including
 * their unsaved changes.
 */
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
 * The list after a drag within one group. `ids` are the themes of that group in their new order. Null if `ids` do not
 * form a group.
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
  const remaining = moved.values();
  return {
    moved,
    themes: themes.map((theme) => (group.themes.includes(theme) ? remaining.next().value! : theme)),
  };
}
