/*
 * Works out the places where a new Environment can be created and translates a place into a label
 * or a folder picker's argument. A place is a plain string, and a WSL distribution travels inside
 * it behind a prefix, which wslDistributionOfPlace takes off again for the other functions.
 */
import type { FolderPicking, FolderPickPlace } from '../../../platform/folder-picking';
import { CLOUD_PLACE_WORDS, THIS_COMPUTER_WORDS, wslPlaceWordsOf } from '../environment-choices';

const WSL_PREFIX = 'wsl:';

/** Where a new Environment is created. */
export type EnvironmentPlace = 'this-computer' | `${typeof WSL_PREFIX}${string}` | 'cloud';

export function environmentPlacesFor(
  folderPicking: FolderPicking | null,
  cloudEnvironments: boolean,
  distributions: readonly string[] = [],
): EnvironmentPlace[] {
  // Without a folder picker the distributions are ignored too. With one, ['Ubuntu'] gives
  // 'this-computer' and 'wsl:Ubuntu', in that order.
  const onTheComputer: EnvironmentPlace[] = folderPicking
    ? ['this-computer', ...distributions.map((name) => `${WSL_PREFIX}${name}` as const)]
    : [];
  return cloudEnvironments ? [...onTheComputer, 'cloud'] : onTheComputer;
}

/**
 * Gives 'Ubuntu' for 'wsl:Ubuntu', and null for a place without the prefix or for no place.
 */
export function wslDistributionOfPlace(place: EnvironmentPlace | null): string | null {
  return place?.startsWith(WSL_PREFIX) ? place.slice(WSL_PREFIX.length) : null;
}

/**
 * True for WSL places as well.
 */
export function isOnTheComputer(place: EnvironmentPlace): boolean {
  return place !== 'cloud';
}

export function environmentPlaceLabel(place: EnvironmentPlace): string {
  const distribution = wslDistributionOfPlace(place);
  if (distribution !== null) return wslPlaceWordsOf(THIS_COMPUTER_WORDS, distribution);
  return place === 'cloud' ? CLOUD_PLACE_WORDS : THIS_COMPUTER_WORDS;
}

/**
 * The cloud, this computer and null all give an empty object.
 */
export function folderPickPlaceOf(place: EnvironmentPlace | null): FolderPickPlace {
  const wslDistribution = wslDistributionOfPlace(place);
  return wslDistribution === null ? {} : { wslDistribution };
}
