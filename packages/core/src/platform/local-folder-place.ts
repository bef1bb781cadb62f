/** A folder of this computer, or of one of its WSL distributions, as the pages name it. */
export interface LocalFolderPlace {
  /** The folder's real path: a Linux path inside a distribution. */
  path: string;
  /** Absent for a folder of the computer itself. */
  wslDistribution?: string;
}
