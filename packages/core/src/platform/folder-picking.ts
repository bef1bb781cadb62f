import type { LocalFolderPlace } from './local-folder-place';

/** Where a folder is picked or made: the computer itself, or one of its WSL distributions. */
export interface FolderPickPlace {
  wslDistribution?: string;
}

export interface PickedFolder extends LocalFolderPlace {
  /** Names the computer that the folder is on. */
  computerKey: string;
  name: string;
}

/** The sentence to show when the folder is of another place than the one asked for. */
export interface FolderPickRefusal {
  refusal: string;
}

export interface FolderPicking {
  distributions(): Promise<string[]>;
  /** Null when the person closed the dialog. */
  pick(place?: FolderPickPlace): Promise<PickedFolder | FolderPickRefusal | null>;
  make(name: string, place?: FolderPickPlace): Promise<PickedFolder | null>;
  defaultFolder(): Promise<PickedFolder | null>;
}
