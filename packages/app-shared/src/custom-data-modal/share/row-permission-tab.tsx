import { rowFollowedListLine } from '@velmora/core/custom-data/share/row-follow';
import { ROW_PERMISSION_WORDS } from '@velmora/core/custom-data/share/row-share';
import type { RowFollowState } from '@velmora/hooks/custom-data/row-dialogs/use-row-follow';
import type { PermissionDraftState } from '@velmora/hooks/permission/permission-draft-store';
import { StatusText } from '@velmora/ui/form/status-text';
import { ToggleWithNote } from '@velmora/ui/form/choices/toggle-with-note';
import { PermissionPanel } from '../../permission/permission-panel';

export interface RowPermissionTabProps {
  draft: PermissionDraftState;
  follow: RowFollowState;
}

/** A row's 權限: its own Grant List, or as plain text that of its table. */
export function RowPermissionTab({ draft, follow }: RowPermissionTabProps) {
  const { follows, held, mayChange, setFollows } = follow;
  return (
    <PermissionPanel
      draft={draft}
      emptyNote={ROW_PERMISSION_WORDS.empty}
      // A row that follows its table saves no list of its own, so its list is only text, even while the table's is not
      // known.
      heldList={follows ? (held?.grants ?? draft.grants) : null}
      afterPlace={
        <div className="flex flex-col gap-1.5">
          <ToggleWithNote
            title={ROW_PERMISSION_WORDS.ownList}
            note={ROW_PERMISSION_WORDS.ownListNote}
            pressed={!follows}
            disabled={!mayChange}
            onPressedChange={(isOwnList) => setFollows(!isOwnList)}
          />
          {held && <StatusText size="xs">{rowFollowedListLine(held.title)}</StatusText>}
        </div>
      }
    />
  );
}
