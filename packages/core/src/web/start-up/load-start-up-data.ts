import type { HttpClient } from '../../http/http-client';
import {
  loadWithOwnerCopy,
  type LoadedWithCopy,
  type OwnerCopyLoad,
} from '../owner-copy/load-with-owner-copy';
import { getStartUpData, readStartUpData, type StartUpData } from './start-up-data';

export const START_UP_PATH = getStartUpData.path;

export type StartUpLoad = Omit<OwnerCopyLoad<StartUpData>, 'load'> & { http: Pick<HttpClient, 'json'> };

/** Reads the Start-up Data of the person signed in, or the copy of it while no server answers. */
export function loadStartUpData({ http, ...rest }: StartUpLoad): Promise<LoadedWithCopy<StartUpData>> {
  return loadWithOwnerCopy({ ...rest, load: async () => readStartUpData(await http.json(START_UP_PATH)) });
}
