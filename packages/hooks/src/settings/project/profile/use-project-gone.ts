import { type ProjectRead, readsProjectGone } from '@velmora/core/settings/project/profile/project-gone';
import { useEffect } from 'react';
import { useLatest } from '../../../shared/use-latest';

/** Runs `onGone` once the read first tells that the project is no longer the person's. */
export function useProjectGone(read: ProjectRead, onGone: () => void): boolean {
  const isGone = readsProjectGone(read);
  const latest = useLatest(onGone);
  useEffect(() => {
    if (isGone) latest.read()();
  }, [isGone, latest]);
  return isGone;
}
