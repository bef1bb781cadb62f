/*
 * Deletes a project and, if the request fails, checks whether it is gone before reporting the
 * error.
 */
import type { HttpClient } from '@velmora/core/http/http-client';
import { deleteProject, readProjectProfile } from '@velmora/core/settings/project/profile/profile-requests';
import { isProjectGone } from '@velmora/core/settings/project/profile/project-gone';
import { isDoneAfterAll } from '@velmora/core/http/is-done-after-all';

export async function deleteProjectSurely(http: HttpClient, projectId: string): Promise<void> {
  try {
    await deleteProject(http, projectId);
  } catch (error) {
    // A profile that can still be read means that the project exists; a failed read is judged by
    // `isProjectGone`.
    const isGone = () => readProjectProfile(http, projectId).then(() => false, isProjectGone);
    if (!(await isDoneAfterAll(error, isGone))) throw error;
  }
}
