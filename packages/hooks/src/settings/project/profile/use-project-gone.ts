import { type ProjectRead, readsProjectGone } from '@velmora/core/settings/project/profile/project-gone';
import { useEffect } from 'react';
import { useLatest } from '../../../shared/use-latest';

/**
 * Returns whether the project was deleted or the person is no longer a member, and calls `onGone` when a read first
 * shows that.
 */
export function useProjectGone(read: ProjectRead, onGone: () => void): boolean {
  const isGone = readsProjectGone(read);
  const latest = useLatest(onGone);
  useEffect(() => {
    if (isGone) latest.read()();
  }, [isGone, latest]);
  return isGone;
}
