import { call } from '../../http/endpoint';
import { findNew, lookInList } from '../../http/find-new';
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

export async function readThemeOptions(http: HttpClient): Promise<MediaOptions> {
  return (await call(http, readThemeOptionsEndpoint)).data;
}

export async function readThemeRows(http: HttpClient): Promise<ThemeRow[]> {
  return (await call(http, listThemesEndpoint)).data;
}

/** `known` are the ids of the themes that were there before. */
export async function createTheme(
  http: HttpClient,
  body: NewTheme,
  known: readonly string[],
): Promise<ThemeRow> {
  const look = async () => {
    const data = findNew(
      createThemeEndpoint,
      await readThemeRows(http),
      known,
      ({ name }) => name === body.name,
    );
    return data && { data };
  };
  return (await call(http, createThemeEndpoint, { body, look })).data;
}

export async function updateTheme(http: HttpClient, id: string, body: ThemeChange): Promise<ThemeRow> {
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
  const original = (await readThemeRows(http)).find((theme) => theme.id === id);
  const look = await lookInList(copyThemeEndpoint, {
    read: () => readThemeRows(http),
    isSent: ({ name, is_site_wide }) => !is_site_wide && name === original?.name,
    answerOf: (data) => ({ data }),
  });
  return (await call(http, copyThemeEndpoint, { params: { id }, look })).data;
}
