/*
 * Renders the two fields that say who owns an item and where it belongs, both fed from the same
 * permission draft. The draft decides separately whether the owner and the place may be changed,
 * and a pick in either field goes straight back into it.
 */
import { OWNER_FIELD_LABEL, PLACE_FIELD_LABEL } from '@velmora/core/permission/permission-words';
import type { PermissionDraftState } from '@velmora/hooks/permission/permission-draft-store';
import { OwnerField } from './owner-field';
import { ProjectBelongsField } from './project-belongs-field';

export function OwnerPlaceFields({ draft, placeNote }: { draft: PermissionDraftState; placeNote?: string }) {
  return (
    <>
      <OwnerField
        label={OWNER_FIELD_LABEL}
        owner={draft.owner}
        memberKind={draft.memberKind}
        people={draft.people}
        mayChange={draft.mayChangeOwner}
        findPerson={draft.findPerson}
        onPick={draft.pickOwner}
      />
      <ProjectBelongsField
        label={PLACE_FIELD_LABEL}
        place={draft.place}
        places={draft.places}
        mayChange={draft.mayChangePlace}
        note={placeNote}
        onPick={draft.pickPlace}
      />
    </>
  );
}
