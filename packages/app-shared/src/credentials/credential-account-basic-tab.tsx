/*
 * Draws the form body for a credential that stands for a connected account: the name is the one
 * value edited here, and the rest is text and links taken from the account record. The caller
 * holds the name, so typed text goes out through `onName` and returns as `name`. The links for
 * reconnecting and for the file chooser appear only when the account carries a path for them.
 */
import { grantedServicesLine } from '@velmora/core/credentials/account-connection';
import type { CredentialAccount } from '@velmora/core/credentials/credential-form-records';
import {
  CREDENTIAL_ACCOUNT_NOTE,
  CREDENTIAL_RECONNECT_LABEL,
  credentialKindNote,
} from '@velmora/core/credentials/credential-form-words';
import { useSitePages } from '@velmora/hooks/platform/platform-context';
import { StatusText } from '@velmora/ui/form/status-text';
import { CredentialNameField } from './credential-name-field';
import { DrivePickerLink } from './drive-picker-link';
import { SitePageLink } from './site-page-link';

export interface CredentialAccountBasicTabProps {
  account: CredentialAccount;
  name: string;
  onName(text: string): void;
  /** Given only by a client that can run Google's file chooser on its own pages. */
  onOpenDrivePicker?: (path: string) => void;
}

/** The 基本 tab of a connected account. It has no field for a token. */
export function CredentialAccountBasicTab(props: CredentialAccountBasicTabProps) {
  const { account, name, onName, onOpenDrivePicker } = props;
  // `reconnect` and `drivePicker` are compared with null, so null is what hides a link, while
  // `services` is hidden by any falsy value.
  const { kindLabel, services, reconnect, drivePicker } = account;
  // `DrivePickerLink` needs both forms: the plain path for `onOpen`, and the site address for the
  // browser's own link.
  const sitePages = useSitePages();
  return (
    <div className="flex flex-col items-start gap-4 *:max-w-full">
      <div className="w-full">
        <CredentialNameField name={name} onChange={onName} />
      </div>
      <p>{credentialKindNote(kindLabel)}</p>
      {services && <p>{grantedServicesLine(services)}</p>}
      <StatusText size="xs">{CREDENTIAL_ACCOUNT_NOTE}</StatusText>
      {reconnect !== null && (
        <SitePageLink variant="link" path={reconnect}>
          {CREDENTIAL_RECONNECT_LABEL}
        </SitePageLink>
      )}
      {drivePicker !== null && (
        <DrivePickerLink
          path={drivePicker}
          address={sitePages.address(drivePicker)}
          onOpen={onOpenDrivePicker}
        />
      )}
    </div>
  );
}
