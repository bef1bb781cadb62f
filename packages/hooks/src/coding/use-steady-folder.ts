import {
  type LocalFolderPlace,
  localFolderPlace,
  placeKeyOf,
} from '@velmora/core/platform/local-folder-place';
import { useMemo } from 'react';

type SteadyFolder = { folder: LocalFolderPlace; key: string } | { folder: null; key: null };

/** Returns the same objects as long as the path and the WSL distribution are the same. */
export function useSteadyFolder(given: LocalFolderPlace | null): SteadyFolder {
  const { path, wslDistribution } = given ?? {};
  return useMemo(() => {
    if (path === undefined) return { folder: null, key: null };
    const folder = localFolderPlace(path, wslDistribution);
    return { folder, key: placeKeyOf(folder) };
  }, [path, wslDistribution]);
}
