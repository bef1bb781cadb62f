/*
 * Puts a list on the screen: the filters, an optional summary, the rows, and the question before a
 * row action. The query lives in the page's address; `useListTable` reads the list for it and
 * returns the answer together with the controls that change it. A control changes the query, and
 * the new answer comes back down through the same props. The filter bar needs only the plan and
 * stays outside `body`, so a person can still change a filter while the rows are replaced by a
 * loading line or an error.
 */
import type { ReactNode } from 'react';
import { failedRead, failureOfRead, type Read } from '@velmora/core/async/read';
import type { ListPage } from '@velmora/core/list-table/list-answer';
import type { ListAddress } from '@velmora/core/list-table/list-requests';
import type { OnRowAct } from '@velmora/hooks/list-table/list-table-controls';
import { useListTable } from '@velmora/hooks/list-table/use-list-table';
import type { RowActQuestion } from '@velmora/hooks/list-table/use-row-act';
import { useTabComesBack } from '@velmora/shell/frame/use-tab-comes-back';
import { StatusText } from '@velmora/ui/form/status-text';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { FilterBar } from './filter-bar';
import type { CellDrawings } from './list-row-line';
import { ListRows } from './list-rows';
import { useFocusAcrossReads } from './use-focus-across-reads';
import { useListAddress } from './use-list-address';

export interface ListTableProps {
  address: ListAddress;
  /**
   * Called only when the page has a summary, so it need not handle a missing one.
   */
  renderSummary?: (summary: NonNullable<ListPage['summary']>) => ReactNode;
  renderCell?: CellDrawings;
  /** Handles row buttons that send no request themselves, such as one that opens a form. */
  onAct?: OnRowAct;
  /** What else the screen needs, such as the places for a new row. If the list fails too, one message tells of both. */
  alsoNeeds?: Read<unknown>;
}

/** A list whose columns, filters, rows and buttons all come from the site. */
export function ListTable({ address, renderSummary, renderCell, onAct, alsoNeeds }: ListTableProps) {
  const { answer, controls, act, retry, refresh } = useListTable(address, useListAddress(address), onAct);
  // Uses `refresh` and not `retry`: the rows stay visible while the list is read again on return
  // to the tab.
  useTabComesBack(refresh, true);
  const { plan, page, loading, loadError } = answer;
  const keepsFocus = useFocusAcrossReads(loading);

  // Chooses one of four contents, and the order matters: a failed read comes first, then a running
  // one, then messages of the site, then the rows.
  function body() {
    if (loadError) {
      const readAgain = () => {
        retry();
        // One button repeats both reads, but the other one only if it failed too and can be
        // repeated.
        if (alsoNeeds) failureOfRead(alsoNeeds)?.again?.();
      };
      return <ReadFailed read={failedRead(loadError, readAgain)} />;
    }
    if (loading)
      return (
        <StatusText role="status" className="py-10 text-center">
          讀取中…
        </StatusText>
      );
    // Messages that belong to one filter are in `placed.byFilter`. These are the others, such as a
    // refused order, and they take the place of the rows.
    if (controls.placed.rest.length > 0)
      return (
        <StatusText tone="error" role="alert">
          {controls.placed.rest.join(' ')}
        </StatusText>
      );
    return page && <ListRows page={page} controls={controls} renderCell={renderCell} />;
  }

  // The focus props must be on the element that contains both the table and the filters, because
  // the next button to focus is searched for inside it.
  return (
    <div {...keepsFocus} className="@container space-y-4" data-test="list-table">
      {alsoNeeds && plan && !loadError && <ReadFailed read={alsoNeeds} />}
      {plan && <FilterBar plan={plan} controls={controls} />}
      {page?.summary && renderSummary?.(page.summary)}
      {body()}
      <RowActionConfirm question={act} />
    </div>
  );
}

/**
 * The dialog exists only while `asking` is set, so `open` can be constant. A failure is shown in
 * the same dialog, and the action can be confirmed again from there.
 */
export function RowActionConfirm({ question }: { question: RowActQuestion }) {
  const { asking, sending, failure } = question;
  if (!asking) return null;

  return (
    <ConfirmDialog
      open
      danger
      title={asking.confirm?.question ?? '確定要繼續嗎？'}
      message={asking.confirm?.detail}
      confirmLabel={asking.confirm?.button}
      busy={sending}
      error={failure}
      onConfirm={() => void question.confirm()}
      onCancel={question.cancel}
    />
  );
}
