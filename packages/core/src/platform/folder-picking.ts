import type { LocalFolderPlace } from './local-folder-place';

/** Where a folder is chosen or created: on the computer itself, or in one of its WSL distributions. */
export interface FolderPickPlace {
  wslDistribution?: string;
}

export interface PickedFolder extends LocalFolderPlace {
  /** The key of the computer that contains the folder. */
  computerKey: string;
  name: string;
}

/** The message if the chosen folder is in another place than requested. */
export interface FolderPickRefusal {
  refusal: string;
}

export interface FolderPicking {
  distributions(): Promise<string[]>;
  /** Null if the person cancelled the dialog. */
  pick(place?: FolderPickPlace): Promise<PickedFolder | FolderPickRefusal | null>;
  make(name: string, place?: FolderPickPlace): Promise<PickedFolder | null>;
  defaultFolder(): Promise<PickedFolder | null>;
}
