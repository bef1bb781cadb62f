import type { SignedFields } from '../platform/signed-request';
import type { FolderArguments, FolderKindWord } from './folder-request-kinds';

/** The signed data of a request for doing something in a folder of one computer. */
export interface FolderRequest<Word extends FolderKindWord = FolderKindWord> extends SignedFields {
  readonly kind: Word;
  readonly arguments: FolderArguments<Word>;
  /** The path of the folder on the computer, or a Linux path in the WSL distribution. */
  readonly folder_path: string;
  readonly wsl_distribution?: string | null;
}
