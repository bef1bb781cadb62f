import { CREDENTIAL_PLACE_NOTE, credentialEmptyNote } from '@velmora/core/credentials/credential-form-words';
import type { PermissionDraftStore } from '@velmora/hooks/permission/permission-draft-store';
import { FormPermissionPane } from '../permission/form-permission-pane';

/** 權限. The words on an empty list follow the place that is picked. */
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
