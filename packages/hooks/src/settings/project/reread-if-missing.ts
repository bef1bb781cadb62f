import type { QueryClient } from '@tanstack/react-query';
import { isProjectGone } from '@velmora/core/settings/project/profile/project-gone';

/**
 * A request that finds nothing tells that somebody has taken its thing away, or the person out of the project. So all
 * that is on screen of the project's settings is read again, which leads away from a lost project.
 */
export async function rereadIfMissing<Answer>(
  cache: QueryClient,
  projectId: string,
  request: Promise<Answer>,
): Promise<Answer> {
  try {
    return await request;
  } catch (error) {
    if (isProjectGone(error))
      void cache.invalidateQueries({
        predicate: ({ queryKey: [area, , id] }) => area === 'settings' && id === projectId,
      });
    throw error;
  }
}
