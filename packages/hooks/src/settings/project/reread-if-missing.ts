import type { QueryClient } from '@tanstack/react-query';
import { isProjectGone } from '@velmora/core/settings/project/profile/project-gone';
import { rereadIfUnsure } from '../../http/reread-if-unsure';

/** Reads all shown settings of the project again. */
export const rereadProject = (cache: QueryClient, projectId: string): void =>
  void cache.invalidateQueries({
    predicate: ({ queryKey: [area, , id] }) => area === 'settings' && id === projectId,
  });

/**
 * If a request gets a 404, the item was deleted or the person is no longer in the project. So all shown settings of the
 * project are read again. If the project itself is gone, the page is then left.
 */
export async function rereadIfMissing<Answer>(
  cache: QueryClient,
  projectId: string,
  request: Promise<Answer>,
): Promise<Answer> {
  try {
    return await rereadIfUnsure(cache, request);
  } catch (error) {
    if (isProjectGone(error)) rereadProject(cache, projectId);
    throw error;
  }
}
