import type { SignedFields } from '../platform/signed-request';
import type { FolderArguments, FolderKindWord } from './folder-request-kinds';

/** The payload that the site signs to have something done in a folder of one computer. */
export interface FolderRequest<Word extends FolderKindWord = FolderKindWord> extends SignedFields {
  readonly kind: Word;
  readonly arguments: FolderArguments<Word>;
  /** The picked folder: a path of the computer, or a Linux path inside the distribution. */
  readonly folder_path: string;
  readonly wsl_distribution?: string | null;
}
