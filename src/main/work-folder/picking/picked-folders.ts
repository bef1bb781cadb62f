import { readFile } from 'node:fs/promises';
import { isRecord } from '@velmora/core/value/is-record';
import { parsedJson } from '@velmora/core/json/parsed-json';
import {
  isThePlace,
  type LocalFolderPlace,
  localFolderPlace,
} from '@velmora/core/platform/local-folder-place';
import { nullIfMissing } from '../../files/file-errors';
import { writeSmallFile } from '../../files/write-small-file';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';

/**
 * The folders that the person has picked in this program, or that it has made for an Environment. The main process only
 * works in these.
 */
export interface PickedFolders {
  remember(folder: LocalFolderPlace): Promise<void>;
  includes(folder: LocalFolderPlace): Promise<boolean>;
  /**
   * Must be called when the person no longer has an Environment in the folder. Returns whether this removed it from
   * the list.
   */
  forget(folder: LocalFolderPlace, person: string): Promise<boolean>;
  /**
   * Must be called with all listed folders in which the person has an Environment. Returns the folders that this
   * removed from the list.
   */
  keepHeld(held: readonly LocalFolderPlace[], person: string): Promise<LocalFolderPlace[]>;
}

interface ListedFolder extends LocalFolderPlace {
  /** The ids of the people who use the folder. Null until it is known who does. */
  readonly people: readonly string[] | null;
}

export function createPickedFolders({ filePath }: { filePath: string }): PickedFolders {
  const inTurn = createOneAfterAnother();
  let listed: readonly ListedFolder[] | undefined;
  const list = async () => (listed ??= await readList(filePath));

  /** Changes the list and returns the removed places. If the list cannot be saved, nothing changes. */
  const change = (changed: (folders: readonly ListedFolder[]) => readonly ListedFolder[]) =>
    inTurn(async () => {
      const before = await list();
      const after = changed(before);
      if (after !== before) await writeSmallFile(filePath, JSON.stringify(after));
      listed = after;
      return before.filter((folder) => !isAmong(after, folder)).map(placeOf);
    });

  return {
    includes: (folder) => inTurn(async () => isAmong(await list(), folder)),
    async remember(folder) {
      await change((all) => (isAmong(all, folder) ? all : [...all, { ...placeOf(folder), people: null }]));
    },
    async forget(folder, person) {
      const takenOff = await change((all) =>
        isAmong(all, folder)
          ? all.flatMap((each) => (isThePlace(each, folder) ? without(each, person) : each))
          : all,
      );
      return takenOff.length > 0;
    },
    keepHeld: (held, person) =>
      change((all) =>
        all.flatMap((each) => {
          if (isAmong(held, each)) return { ...each, people: [...new Set([...(each.people ?? []), person])] };
          return each.people?.includes(person) ? without(each, person) : each;
        }),
      ),
  };
}

const placeOf = ({ path, wslDistribution }: LocalFolderPlace) => localFolderPlace(path, wslDistribution);

const isAmong = (folders: readonly LocalFolderPlace[], folder: LocalFolderPlace) =>
  folders.some((each) => isThePlace(each, folder));

/** Returns the entry without the person, or no entry if nobody is left. */
function without(folder: ListedFolder, person: string): ListedFolder[] {
  const people = folder.people?.filter((each) => each !== person) ?? [];
  return people.length > 0 ? [{ ...folder, people }] : [];
}

async function readList(filePath: string): Promise<ListedFolder[]> {
  const stored = parsedJson((await readFile(filePath, 'utf8').catch(nullIfMissing)) ?? '');
  return Array.isArray(stored) ? stored.flatMap((each) => folderOf(each) ?? []) : [];
}

function folderOf(stored: unknown): ListedFolder | null {
  // Older versions of the program stored only the path.
  if (typeof stored === 'string') return { path: stored, people: null };
  const { path, wslDistribution, people } = isRecord(stored) ? stored : {};
  if (typeof path !== 'string' || (wslDistribution !== undefined && typeof wslDistribution !== 'string'))
    return null;
  return {
    ...localFolderPlace(path, wslDistribution),
    people: Array.isArray(people) ? people.filter((person) => typeof person === 'string') : null,
  };
}
