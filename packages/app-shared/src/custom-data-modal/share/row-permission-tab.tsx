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

/** The 權限 tab of a row. It shows the row's own Grant List, or that of its table as plain text. */
export function RowPermissionTab({ draft, follow }: RowPermissionTabProps) {
  const { follows, followedList, mayChange, setFollows } = follow;
  return (
    <PermissionPanel
      draft={draft}
      emptyNote={ROW_PERMISSION_WORDS.empty}
      // A row that uses the permissions of its table has no list of its own. So the list cannot be edited, even if the
      // table's is not known.
      followedList={follows ? (followedList?.grants ?? draft.grants) : null}
      afterPlace={
        <div className="flex flex-col gap-1.5">
          <ToggleWithNote
            title={ROW_PERMISSION_WORDS.ownList}
            note={ROW_PERMISSION_WORDS.ownListNote}
            pressed={!follows}
            disabled={!mayChange}
            onPressedChange={(isOwnList) => setFollows(!isOwnList)}
          />
          {followedList && <StatusText size="xs">{rowFollowedListLine(followedList.title)}</StatusText>}
        </div>
      }
    />
  );
}
