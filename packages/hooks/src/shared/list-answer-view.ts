import { errorMessage } from '@velmora/core/http/failure-lines';
import { LIST_LOAD_FAILED } from '@velmora/core/list-table/list-words';

/** The reasons why the site has refused a request, by the part of the request to which they belong. */
export type RefusalReasons = Readonly<Record<string, readonly string[]>>;

export interface ListPageOutcome<Plan> {
  outcome: 'page';
  table: Plan;
}

export interface ListRefusalOutcome<Plan> {
  outcome: 'refusal';
  table: Plan;
  errors: RefusalReasons;
}

export interface ListAnswerView<Plan, Page> {
  /** The description of the table, with its columns and filters. Null until the first response. */
  plan: Plan | null;
  page: Page | null;
  reasons: RefusalReasons;
  loading: boolean;
  /** Empty while the list is being read again. */
  loadError: string;
}

export const NOTHING_REFUSED: RefusalReasons = Object.freeze({});

/** What a list shows: the response, or the previous one while the list is being read and if that has failed. */
export function listAnswerView<Plan, Page extends ListPageOutcome<Plan>>(
  result: {
    data?: Page | ListRefusalOutcome<Plan> | undefined;
    error: unknown;
    isFetching: boolean;
  },
  last: Page | ListRefusalOutcome<Plan> | null | undefined,
): ListAnswerView<Plan, Page> {
  const shown = result.data ?? last ?? null;
  const failed = result.error != null && !result.isFetching;
  return {
    plan: shown?.table ?? null,
    page: shown?.outcome === 'page' ? shown : null,
    reasons: shown?.outcome === 'refusal' ? shown.errors : NOTHING_REFUSED,
    loading: result.isFetching,
    loadError: failed ? errorMessage(result.error, LIST_LOAD_FAILED) : '',
  };
}
