/*
 * Turns the unchecked values that pages send about local folders into typed arguments. Nested
 * fields are read through `fieldOf`, which gives undefined for anything but a record, so a
 * malformed value fails in the check that follows and not in the reading. Folders go through
 * `placeOf`, which joins the path with the optional WSL distribution.
 */
import type { FolderPickPlace } from '@velmora/core/platform/folder-picking';
import { type LocalFolderPlace, localFolderPlace } from '@velmora/core/platform/local-folder-place';
import type { ConversationWork } from '@velmora/core/platform/platform-interfaces';
import { isRecord } from '../../shared/is-record';
import { textOf, textsOf } from './argument-checks';

export function pickPlaceOf(value: unknown): FolderPickPlace {
  if (!isRecord(value)) throw new TypeError('The bridge takes a place here.');
  return value.wslDistribution === undefined ? {} : { wslDistribution: textOf(value.wslDistribution) };
}

export const folderToMakeOf = (value: unknown) => ({
  ...textsOf(value, ['name']),
  place: pickPlaceOf(fieldOf(value, 'place')),
});

export const folderOf = (value: unknown) => placeOf(fieldOf(value, 'folder'));

export function conversationWorkOf(value: unknown): ConversationWork {
  const work = textsOf(value, ['conversationId']);
  // Just undefined counts as no folder. A null folder still goes to `folderOf`, where
  // `pickPlaceOf` throws at the latest.
  return fieldOf(value, 'folder') === undefined ? work : { ...work, folder: folderOf(value) };
}

export const folderOfPerson = (value: unknown) => ({
  folder: folderOf(value),
  ...textsOf(value, ['person']),
});

export function foldersOfPerson(value: unknown): { folders: LocalFolderPlace[]; person: string } {
  const folders = fieldOf(value, 'folders');
  if (!Array.isArray(folders)) throw new TypeError('The bridge takes a list of folders here.');
  // One entry that is no record fails the whole request, while an empty list passes.
  return { folders: folders.map(placeOf), ...textsOf(value, ['person']) };
}

export function shownPathsOf(value: unknown): string[] {
  const paths = fieldOf(value, 'shownPaths');
  if (!Array.isArray(paths)) throw new TypeError('The bridge takes a list of paths here.');
  return paths.map(textOf);
}

const placeOf = (value: unknown) =>
  localFolderPlace(textsOf(value, ['path']).path, pickPlaceOf(value).wslDistribution);

const fieldOf = (value: unknown, name: string) => (isRecord(value) ? value[name] : undefined);
