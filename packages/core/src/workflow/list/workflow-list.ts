import {
  groupByPlace,
  PLACE_GROUP_EMPTY_WORDS,
  type PlaceGroup,
  type PlaceProject,
} from '../../sharing/place-groups';
import type { WorkflowListRow } from '../workflow-endpoints';
import { noneWords, type NoneWords } from '../../async/read';

export interface WorkflowList {
  rows: readonly WorkflowListRow[];
  /** The projects of which the person is a member. */
  projects: readonly PlaceProject[];
}

/** The first part of the keys under which the device stores which groups are collapsed. */
export const WORKFLOW_FOLD_PREFIX = 'workflow:list:';
export const WORKFLOW_SEARCH_PLACEHOLDER = '搜尋';
export const NEW_WORKFLOW_NAME = '未命名工作流';

export const ownedBy =
  (readerId: string) =>
  ({ owner }: WorkflowListRow): boolean =>
    owner?.id === readerId;

export const groupWorkflows = (
  rows: readonly WorkflowListRow[],
  readerId: string,
  projects: readonly PlaceProject[],
): PlaceGroup<WorkflowListRow>[] => groupByPlace(rows, ownedBy(readerId), projects);

export function matchesWorkflowSearch(
  { name, description }: Pick<WorkflowListRow, 'name' | 'description'>,
  search: string,
): boolean {
  const words = search.trim().toLowerCase();
  return [name, description ?? ''].some((text) => text.toLowerCase().includes(words));
}

/** The text in an empty group. `anyFilter` tells whether the list is filtered by a search. */
export function emptyGroupText(kind: PlaceGroup<unknown>['kind'], anyFilter: boolean): NoneWords {
  if (anyFilter) return noneWords('（沒有符合的）');
  return kind === 'project' ? noneWords('尚無可檢視的工作流') : PLACE_GROUP_EMPTY_WORDS;
}

export const activeWord = (isActive: boolean): string => (isActive ? '啟用中' : '未啟用');
