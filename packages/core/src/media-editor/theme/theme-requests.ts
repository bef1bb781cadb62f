/*
 * Sends the theme requests and unwraps `data` where there is an answer. Creating and copying also
 * pass a `look`, which can recognise the new theme in the list of themes. Updating, deleting and
 * ordering pass none, as their endpoints are marked `again` instead of `if-missing`.
 */
import { call } from '../../http/endpoint';
import { lookInList } from '../../http/find-new';
import type { HttpClient } from '../../http/http-client';
import { themeEndpoints, type NewTheme, type ThemeChange, type ThemeRow } from './theme-endpoints';
import type { MediaOptions } from './theme-options';
import { isSameText } from '../../text/same-text';

export async function readThemeOptions(http: HttpClient): Promise<MediaOptions> {
  return (await call(http, themeEndpoints.readOptions)).data;
}

export async function readThemeRows(http: HttpClient): Promise<ThemeRow[]> {
  return (await call(http, themeEndpoints.list)).data;
}

/** Finds the theme that a request with this name creates. */
export const lookForTheme = (http: HttpClient, name: string) =>
  lookInList(themeEndpoints.create, {
    read: () => readThemeRows(http),
    // The list also contains site-wide themes, and one with the same name must not be taken for
    // the new private theme.
    isSent: (theme) => !theme.is_site_wide && isSameText(theme.name, name),
    // Gives a found row the shape of the endpoint's answer, so that `.data` works on it too.
    answerOf: (data) => ({ data }),
  });

export async function createTheme(
  http: HttpClient,
  body: NewTheme,
  look = lookForTheme(http, body.name),
): Promise<ThemeRow> {
  return (await call(http, themeEndpoints.create, { body, look })).data;
}

/**
 * The body is passed on as a function, so it is not built here.
 */
export async function updateTheme(
  http: HttpClient,
  id: string,
  body: () => Promise<ThemeChange>,
): Promise<ThemeRow> {
  return (await call(http, themeEndpoints.update, { params: { id }, body })).data;
}

export function deleteTheme(http: HttpClient, id: string): Promise<void> {
  return call(http, themeEndpoints.delete, { params: { id } });
}

export function saveThemeOrder(http: HttpClient, order: string[]): Promise<void> {
  return call(http, themeEndpoints.saveOrder, { body: { order } });
}

/** Copies a site-wide theme to a private one. Later changes of the original do not affect the copy. */
export async function copySiteWideTheme(http: HttpClient, id: string): Promise<ThemeRow> {
  // Filled by `read`, so `isSent` has a name to compare only after the list was read.
  let name: string | undefined;
  const look = lookInList(themeEndpoints.copy, {
    async read() {
      const rows = await readThemeRows(http);
      // The copy is looked for by the original's name, which this function is not given. The first
      // name found is kept, even if a later read shows a renamed original.
      name ??= rows.find((theme) => theme.id === id)?.name;
      return rows;
    },
    isSent: (theme) => !theme.is_site_wide && isSameText(theme.name, name),
    answerOf: (data) => ({ data }),
  });
  return (await call(http, themeEndpoints.copy, { params: { id }, look })).data;
}
