import { viewNeedsTableNote, viewPermissionRowNote } from '@velmora/core/table-view/view-share-words';
import { viewPermissionEmptyNote } from '@velmora/core/table-view/view-words';
import type { PermissionDraftStore } from '@velmora/hooks/permission/permission-draft-store';
import { StatusText } from '@velmora/ui/form/status-text';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { useMemo } from 'react';
import { FormPermissionPane } from '../../permission/form-permission-pane';

export interface PermissionSectionPanelProps {
  draft: PermissionDraftStore;
  /** The name of the kind of view. */
  word: string;
  tableName: string;
  /** Whether the tab's heading is shown here. */
  titled: boolean;
}

/** The owner and the Grant List of a view. */
export function PermissionSectionPanel({ draft, word, tableName, titled }: PermissionSectionPanelProps) {
  const rowNote = useMemo(() => viewPermissionRowNote(word), [word]);
  return (
    <div className="flex flex-col gap-4">
      {titled && <FormPaneTitle>權限</FormPaneTitle>}
      <StatusText>{viewNeedsTableNote(word, tableName)}</StatusText>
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
