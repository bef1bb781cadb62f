/*
 * Shows the owner and Grant List of a view, together with notes on the permissions of the table
 * behind it. The list is edited in `draft`, which the caller owns. The table's permissions are
 * only read here, and feed the notes on the rows.
 */
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import { readTablePermissions } from '@velmora/core/table-view/table-permissions';
import { viewNeedsTableNote, viewPermissionRowNote } from '@velmora/core/table-view/view-share-words';
import { viewPermissionEmptyNote } from '@velmora/core/table-view/view-words';
import type { PermissionDraftStore } from '@velmora/hooks/permission/permission-draft-store';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { StatusText } from '@velmora/ui/form/status-text';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { FormPermissionPane } from '../../permission/form-permission-pane';

export interface PermissionSectionPanelProps {
  draft: PermissionDraftStore;
  /** The name of the kind of view. */
  word: string;
  table: CustomTable;
  /** Whether the tab's heading is shown here. */
  titled: boolean;
}

/** The owner and the Grant List of a view. */
export function PermissionSectionPanel({ draft, word, table, titled }: PermissionSectionPanelProps) {
  const http = useHttpClient();
  // The key holds the table's id and not the view, so views of the same table share one cached
  // answer.
  const { data: ofTable } = useQuery({
    queryKey: ['table-permissions', table.id],
    queryFn: () => readTablePermissions(http, table),
  });
  // `ofTable` is undefined until the answer is there, so the note is first built without it and
  // again once it arrives. The memo keeps the same `rowNote` between renders as long as neither
  // input changes.
  const rowNote = useMemo(() => viewPermissionRowNote(word, ofTable), [word, ofTable]);
  return (
    <div className="flex flex-col gap-4">
      {titled && <FormPaneTitle>權限</FormPaneTitle>}
      <StatusText>{viewNeedsTableNote(word, table.name)}</StatusText>
      <FormPermissionPane
        draft={draft}
        titled={false}
        testId="view-permission-tab"
        emptyNote={viewPermissionEmptyNote(word)}
        rowNote={rowNote}
      />
    </div>
  );
}
