import * as v from 'valibot';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import {
  FOLDER_REQUEST_KINDS,
  type FolderInput,
  type FolderKindWord,
} from '@velmora/core/work-folder/folder-request-kinds';
import type { FolderPlace } from '../places/folder-place';

/** One kind of Folder Request. */
export interface FolderKind<Input = unknown> {
  /** Throws `BadFolderArguments` for arguments that the kind does not take. */
  parse(args: unknown): Input;
  /** Once the signal fires, stops whatever it started, and then throws or returns `CANCELLED`. */
  carryOut(input: Input, place: FolderPlace, signal: AbortSignal): Promise<RequestAnswer>;
}

export class BadFolderArguments extends Error {}

/** Makes the kind that reads its arguments by the table that the site shares. */
export function folderKind<Word extends FolderKindWord>(
  word: Word,
  carryOut: FolderKind<FolderInput<Word>>['carryOut'],
): FolderKind<FolderInput<Word>> {
  return {
    parse(args) {
      const parsed = v.safeParse(FOLDER_REQUEST_KINDS[word], args ?? {}, { abortEarly: true });
      // The path alone: the library's own words would quote the value, which may be a token.
      if (!parsed.success)
        throw new BadFolderArguments(`${v.getDotPath(parsed.issues[0]) ?? 'arguments'} is not taken.`);
      return parsed.output;
    },
    carryOut,
  };
}
