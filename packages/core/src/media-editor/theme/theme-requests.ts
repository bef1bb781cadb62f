import { call } from '../../http/endpoint';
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

export async function createTheme(http: HttpClient, body: NewTheme): Promise<ThemeRow> {
  return (await call(http, createThemeEndpoint, { body })).data;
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
export async function copySiteWideTheme(http: HttpClient, id: string, clientKey: string): Promise<ThemeRow> {
  return (await call(http, copyThemeEndpoint, { params: { id }, body: { client_key: clientKey } })).data;
}
