import { call } from '../../http/endpoint';
import { lookInList } from '../../http/find-new';
import type { HttpClient } from '../../http/http-client';
import {
  copyThemeEndpoint,
  createThemeEndpoint,
  deleteThemeEndpoint,
  listThemesEndpoint,
  type NewTheme,
  readThemeOptionsEndpoint,
  saveThemeOrderEndpoint,
  type ThemeChange,
  type ThemeRow,
  updateThemeEndpoint,
} from './theme-endpoints';
import type { MediaOptions } from './theme-options';
import { isSameText } from '../../text/same-text';

export async function readThemeOptions(http: HttpClient): Promise<MediaOptions> {
  return (await call(http, readThemeOptionsEndpoint)).data;
}

export async function readThemeRows(http: HttpClient): Promise<ThemeRow[]> {
  return (await call(http, listThemesEndpoint)).data;
}

/** Finds the theme that a request with this name creates. */
export const lookForTheme = (http: HttpClient, name: string) =>
  lookInList(createThemeEndpoint, {
    read: () => readThemeRows(http),
    isSent: (theme) => !theme.is_site_wide && isSameText(theme.name, name),
    answerOf: (data) => ({ data }),
  });

export async function createTheme(
  http: HttpClient,
  body: NewTheme,
  look = lookForTheme(http, body.name),
): Promise<ThemeRow> {
  return (await call(http, createThemeEndpoint, { body, look })).data;
}

export async function updateTheme(
  http: HttpClient,
  id: string,
  body: () => Promise<ThemeChange>,
): Promise<ThemeRow> {
  return (await call(http, updateThemeEndpoint, { params: { id }, body })).data;
}

export function deleteTheme(http: HttpClient, id: string): Promise<void> {
  return call(http, deleteThemeEndpoint, { params: { id } });
}

export function saveThemeOrder(http: HttpClient, order: string[]): Promise<void> {
  return call(http, saveThemeOrderEndpoint, { body: { order } });
}

/** Copies a site-wide theme to a private one. Later changes of the original do not affect the copy. */
export async function copySiteWideTheme(http: HttpClient, id: string): Promise<ThemeRow> {
  let name: string | undefined;
  const look = lookInList(copyThemeEndpoint, {
    async read() {
      const rows = await readThemeRows(http);
      name ??= rows.find((theme) => theme.id === id)?.name;
      return rows;
    },
    isSent: (theme) => !theme.is_site_wide && isSameText(theme.name, name),
    answerOf: (data) => ({ data }),
  });
  return (await call(http, copyThemeEndpoint, { params: { id }, look })).data;
}
