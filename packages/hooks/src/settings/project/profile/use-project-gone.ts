import { type ProjectRead, readsProjectGone } from '@velmora/core/settings/project/profile/project-gone';
import { onceDialogsAreClosed } from '@velmora/core/web/leave/dialogs-of-page';
import { useLayoutEffect, useState } from 'react';
import { useLatest } from '../../../shared/use-latest';

/**
 * Returns whether the project was deleted or the person is no longer a member, and calls `onGone` when a read first
 * shows that. Both wait until the dialogs over the project are closed.
 */
export function useProjectGone(read: ProjectRead, onGone: () => void): boolean {
  const isGone = readsProjectGone(read);
  const latest = useLatest(onGone);
  const [isLeft, setIsLeft] = useState(false);
  useLayoutEffect(() => {
    if (!isGone) return undefined;
    return onceDialogsAreClosed(() => {
      setIsLeft(true);
      latest.read()();
    });
  }, [isGone, latest]);
  return isGone && isLeft;
}
