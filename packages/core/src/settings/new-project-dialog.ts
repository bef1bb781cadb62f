import { errorMessage } from '../http/failure-lines';
import type { NewProjectOutcome, ProjectSearchHit } from './new-project-requests';
import { SEARCH_PROJECTS_FAILED } from './new-project-words';
import { projectDetailPath } from './settings-tabs';

export const NEW_PROJECT_TABS = [
  { value: 'build', label: '建立專案' },
  { value: 'join', label: '加入專案' },
] as const;

export type NewProjectTab = (typeof NEW_PROJECT_TABS)[number]['value'];

export const newProjectTabOf = (word: string): NewProjectTab => (word === 'join' ? 'join' : 'build');

export interface ProjectSearch {
  data: ProjectSearchHit[] | undefined;
  isFetching: boolean;
  error: unknown;
  /** When the last error occurred. */
  errorUpdatedAt: number;
}

/** While a new search is running, the previous results stay visible. */
export const projectSearchView = ({ data, isFetching }: Pick<ProjectSearch, 'data' | 'isFetching'>) => ({
  hits: data ?? [],
  searched: data !== undefined,
  searching: isFetching && !data?.length,
});

/** The error of a search is shown until the person chooses 建立專案 or 加入專案. */
export function newProjectErrorLine(
  error: string,
  search: Pick<ProjectSearch, 'error' | 'errorUpdatedAt'>,
  dismissedFailureAt: number,
): string {
  if (error) return error;
  const isShown = search.error && search.errorUpdatedAt !== dismissedFailureAt;
  return isShown ? errorMessage(search.error, SEARCH_PROJECTS_FAILED) : '';
}

export type NewProjectNext =
  | { kind: 'say'; title: string; description: string }
  | { kind: 'open'; path: string };

/** A requested project cannot be opened until its owner has accepted the person. */
export const newProjectNext = ({ kind, project }: NewProjectOutcome): NewProjectNext =>
  kind === 'requested'
    ? {
        kind: 'say',
        title: `已送出加入「${project.name}」的申請`,
        description: '專案擁有者同意後，這個專案就會出現在專案清單上。',
      }
    : { kind: 'open', path: projectDetailPath(project.id) };
