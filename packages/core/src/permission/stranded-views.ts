import * as v from 'valibot';
import { failureOf } from '../http/request-failures';
import { toVisibleText } from '../text/visible-text';

export const VIEW_DELETION_TITLE = '要刪除這些視圖嗎？';
export const VIEW_DELETION_MESSAGE =
  '這些看板、行事曆或資料集的擁有者在資料表上已經沒有任何權限，按「確定」會刪除它們。資料表和資料都會留著。';

const strandedViewShape = v.object({ kind: v.string(), kind_label: v.string(), name: v.string() });
export const strandedViewsShape = v.object({ named: v.array(strandedViewShape), unseen_count: v.number() });

/**
 * The views whose owners would lose all permissions for their table by a change, which therefore deletes them. `named` are
 * those that the person may see.
 */
export type StrandedViews = v.InferOutput<typeof strandedViewsShape>;

/** The views that a refused change would delete. Null for any other failure. */
export function strandedViewsOf(error: unknown): StrandedViews | null {
  const failure = failureOf(error);
  if (failure?.status !== 422) return null;
  const views = v.safeParse(strandedViewsShape, failure.body?.stranded_views);
  return views.success ? views.output : null;
}

export const strandsAnyView = ({ named, unseen_count }: StrandedViews) =>
  named.length > 0 || unseen_count > 0;

export const strandedViewLines = ({ named, unseen_count }: StrandedViews): string[] => [
  ...named.map(({ kind_label, name }) => toVisibleText(`${kind_label}「${name}」`)),
  ...(unseen_count > 0 ? [`另外還有 ${unseen_count} 個你看不到的看板、行事曆或資料集會被刪除。`] : []),
];

export const withViewDeletionAnswer = <Body extends object>(body?: Body) =>
  ({ ...body, delete_stranded_views: true }) as Body & { delete_stranded_views: true };
