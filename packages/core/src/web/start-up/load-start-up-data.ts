import type { HttpClient } from '../../http/http-client';
import {
  loadWithOwnerCopy,
  type LoadedWithCopy,
  type OwnerCopyLoad,
} from '../owner-copy/load-with-owner-copy';
import { startUpDataEndpoint, readStartUpData, type StartUpData } from './start-up-data';

export const START_UP_PATH = startUpDataEndpoint.path;

export type StartUpLoad = Omit<OwnerCopyLoad<StartUpData>, 'load'> & { http: Pick<HttpClient, 'json'> };

/** Loads the start-up data of the signed-in person. If the site cannot be reached, returns the stored copy. */
export function loadStartUpData({ http, ...rest }: StartUpLoad): Promise<LoadedWithCopy<StartUpData>> {
  return loadWithOwnerCopy({ ...rest, load: async () => readStartUpData(await http.json(START_UP_PATH)) });
}
