/*
 * Declares the GET request for the options, which the answer must hold under `data`.
 */
import * as v from 'valibot';
import { endpoint } from '../http/endpoint';
import { mediaOptions } from './theme-options';

export const readThemeOptionsEndpoint = endpoint({
  method: 'GET',
  path: '/media-editor/api/themes/options',
  answer: v.object({ data: mediaOptions }),
});
