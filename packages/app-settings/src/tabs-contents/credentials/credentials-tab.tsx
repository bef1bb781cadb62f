import { DRIVE_PICKER_FILE_QUERY } from '@velmora/core/credentials/drive-picker';
import { readSettingsAddress } from '@velmora/core/settings/settings-address';
import { useLocation } from 'react-router';
import { CredentialList } from './credential-list';
import { DrivePickerView } from './drive-picker-view';

/** The 憑證 tab: the list of credentials, or the Drive Picker of one Google account. */
export function CredentialsTab() {
  const { pathname, search } = useLocation();
  const address = readSettingsAddress(pathname);
  if (address.kind !== 'drive-picker') return <CredentialList />;
  const file = new URLSearchParams(search).get(DRIVE_PICKER_FILE_QUERY);
  const { credentialId } = address;
  return <DrivePickerView key={`${credentialId}|${file}`} credentialId={credentialId} file={file} />;
}
