/** A folder of this computer, or of one of its WSL distributions, as the pages name it. */
export interface LocalFolderPlace {
  /** The folder's real path: a Linux path inside a distribution. */
  path: string;
  /** Absent for a folder of the computer itself. */
  wslDistribution?: string;
}

export function localFolderPlace(path: string, wslDistribution?: string | null): LocalFolderPlace {
  return typeof wslDistribution === 'string' ? { path, wslDistribution } : { path };
}

/** Real paths come in the system's own letter case, so they are compared as they are. */
export const isThePlace = (a: LocalFolderPlace, b: LocalFolderPlace) => placeKeyOf(a) === placeKeyOf(b);

/** A text that is equal for the same place and different for different places. */
export const placeKeyOf = (place: LocalFolderPlace) =>
  JSON.stringify([place.wslDistribution ?? null, place.path]);
