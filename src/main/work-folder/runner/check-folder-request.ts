import { type LocalFolderPlace, localFolderPlace } from '@velmora/core/platform/local-folder-place';
import type { SignedFields, SignedRequest } from '@velmora/core/platform/signed-request';
import {
  type CheckedRequest,
  type CheckFacts,
  checkSignedRequest,
} from '../../signed-requests/check-signed-request';

/** A request with a valid signature of the site. Its kind and its arguments have not been checked yet. */
export interface CheckedFolderRequest extends SignedFields {
  readonly kind: string;
  readonly arguments: unknown;
  readonly folder: LocalFolderPlace;
}

/** Browser Requests are signed with the same key. They name no folder, so they are always refused here. */
export async function checkFolderRequest(
  signed: SignedRequest,
  facts: CheckFacts,
): Promise<CheckedRequest<CheckedFolderRequest>> {
  const checked = await checkSignedRequest(signed, facts);
  if (!checked.ok) return checked;
  const { id, computer_key, expires_at, kind, folder_path, wsl_distribution = null } = checked.request;
  if (
    typeof kind !== 'string' ||
    typeof folder_path !== 'string' ||
    (wsl_distribution !== null && typeof wsl_distribution !== 'string')
  ) {
    return { ok: false, reason: 'malformed' };
  }
  const folder = localFolderPlace(folder_path, wsl_distribution);
  return {
    ...checked,
    request: { id, computer_key, expires_at, kind, arguments: checked.request.arguments, folder },
  };
}
