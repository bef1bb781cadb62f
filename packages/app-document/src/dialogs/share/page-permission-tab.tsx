import { PermissionPanel } from '@velmora/app-shared/permission/permission-panel';
import { followedListLine, PAGE_EMPTY_NOTE, PAGE_PLACE_NOTE } from '@velmora/core/document/page-share-rules';
import type { PageFollowState } from '@velmora/hooks/document/share/use-page-follow';
import type { PermissionDraftState } from '@velmora/hooks/permission/permission-draft-store';
import { ToggleWithNote } from '@velmora/ui/form/choices/toggle-with-note';

export function PagePermissionTab({
  draft,
  follow,
}: {
  draft: PermissionDraftState;
  follow: PageFollowState;
}) {
  const { hasParent, follows, mayChange, held, setFollows } = follow;
  return (
    <PermissionPanel
      draft={draft}
      emptyNote={PAGE_EMPTY_NOTE}
      placeNote={PAGE_PLACE_NOTE}
      // While the page uses the permissions of its parent, the parent's list is shown and cannot be changed. If that
      // list is not known, the one of the form is shown in its place.
      heldList={follows ? (held?.grants ?? draft.grants) : null}
      afterPlace={
        hasParent && (
          <ToggleWithNote
            title="允許自訂權限"
            note={held && followedListLine(held.title)}
            pressed={!follows}
            disabled={!mayChange}
            onPressedChange={(isOwnList) => setFollows(!isOwnList)}
          />
        )
      }
    />
  );
}
