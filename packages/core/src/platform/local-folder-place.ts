/** Identifies a folder on this computer or in one of its WSL distributions. */
export interface LocalFolderPlace {
  /** The real path of the folder. In a WSL distribution, it is a Linux path. */
  path: string;
  /** Missing for a folder of the computer itself. */
  wslDistribution?: string;
}

export function localFolderPlace(path: string, wslDistribution?: string | null): LocalFolderPlace {
  return typeof wslDistribution === 'string' ? { path, wslDistribution } : { path };
}

/** Letter case matters in this comparison, because real paths always have the case that the system uses. */
export const isThePlace = (a: LocalFolderPlace, b: LocalFolderPlace) => placeKeyOf(a) === placeKeyOf(b);

/** A text that is the same only for the same folder. */
export const placeKeyOf = (place: LocalFolderPlace) =>
  JSON.stringify([place.wslDistribution ?? null, place.path]);
