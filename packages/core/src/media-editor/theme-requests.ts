/*
 * Sends the options request through the given client and unwraps `data`, so callers get the
 * options themselves.
 */
import { call } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import { readThemeOptionsEndpoint } from './theme-endpoints';
import type { MediaOptions } from './theme-options';

export async function readThemeOptions(http: HttpClient): Promise<MediaOptions> {
  return (await call(http, readThemeOptionsEndpoint)).data;
}
