import { failureOf } from '../../../http/request-failures';

/** A project is not found by whoever has left or lost it. */
export const isProjectGone = (error: unknown): boolean => failureOf(error)?.status === 404;

export interface ProjectRead {
  data?: unknown;
  error: unknown;
}

export const readsProjectGone = ({ error }: ProjectRead): boolean => isProjectGone(error);

/** What a project's detail draws. Once it has been read, a later failure leaves its tabs in place. */
export function projectDetailBody(read: ProjectRead): 'tabs' | 'gone' | 'failed' | 'loading' {
  if (read.data !== undefined) return 'tabs';
  if (readsProjectGone(read)) return 'gone';
  return read.error ? 'failed' : 'loading';
}
