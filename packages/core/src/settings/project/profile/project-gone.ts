import { failureOf } from '../../../http/request-failures';

/** The site responds with 404 if the project was deleted or the person is no longer a member. */
export const isProjectGone = (error: unknown): boolean => failureOf(error)?.status === 404;

export interface ProjectRead {
  data?: unknown;
  error: unknown;
}

export const readsProjectGone = ({ error }: ProjectRead): boolean => isProjectGone(error);

/** What the page of a project shows. Once it has been read, its tabs stay visible even if a later read fails. */
export function projectDetailBody(read: ProjectRead): 'tabs' | 'gone' | 'failed' | 'loading' {
  if (read.data !== undefined) return 'tabs';
  if (readsProjectGone(read)) return 'gone';
  return read.error ? 'failed' : 'loading';
}
