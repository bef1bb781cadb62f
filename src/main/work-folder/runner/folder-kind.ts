import * as v from 'valibot';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import {
  FOLDER_REQUEST_KINDS,
  type FolderInput,
  type FolderKindWord,
} from '@velmora/core/work-folder/folder-request-kinds';
import type { FolderPlace } from '../places/folder-place';

/** One kind of Folder Request. */
export interface FolderKind<Input = unknown, Place = FolderPlace> {
  /** Throws `BadFolderArguments` for invalid arguments. */
  parse(args: unknown): Input;
  /** When the signal is aborted, stops everything that it has started, and then throws or returns `CANCELLED`. */
  carryOut(input: Input, place: Place, signal: AbortSignal): Promise<RequestAnswer>;
  /** Set for what reads or stops something that runs: it also works after the folder was renamed or deleted. */
  readonly forMissing?: FolderKind<Input, PlaceKey>;
}

export type PlaceKey = Pick<FolderPlace, 'key'>;

export class BadFolderArguments extends Error {}

/** Creates a kind whose arguments are checked by the schema that the program shares with the site. */
export function folderKind<Word extends FolderKindWord>(
  word: Word,
  carryOut: FolderKind<FolderInput<Word>>['carryOut'],
): FolderKind<FolderInput<Word>> {
  return {
    parse(args) {
      const parsed = v.safeParse(FOLDER_REQUEST_KINDS[word], args ?? {}, { abortEarly: true });
      // Only returns the path, because the library's own message would quote the value, which may be a token.
      if (!parsed.success)
        throw new BadFolderArguments(`${v.getDotPath(parsed.issues[0]) ?? 'arguments'} is not taken.`);
      return parsed.output;
    },
    carryOut,
  };
}

/** Creates a kind that uses no files, and so works without its folder too. */
export function kindWithoutFiles<Word extends FolderKindWord>(
  word: Word,
  carryOut: FolderKind<FolderInput<Word>, PlaceKey>['carryOut'],
): FolderKind<FolderInput<Word>> {
  const kind = folderKind(word, carryOut);
  return { ...kind, forMissing: kind };
}
