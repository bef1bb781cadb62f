import { CREDENTIAL_PLACE_NOTE, credentialEmptyNote } from '@velmora/core/credentials/credential-form-words';
import type { PermissionDraftStore } from '@velmora/hooks/permission/permission-draft-store';
import { FormPermissionPane } from '../permission/form-permission-pane';

/** The 權限 tab. The text of an empty list depends on the chosen place. */
export function CredentialPermissionTab({
  draft,
  isPrivatePlace,
}: {
  draft: PermissionDraftStore;
  isPrivatePlace: boolean;
}) {
  return (
    <FormPermissionPane
      draft={draft}
      titled={false}
      emptyNote={credentialEmptyNote(isPrivatePlace)}
      placeNote={CREDENTIAL_PLACE_NOTE}
    />
  );
}
