import type { PageConnect } from '@velmora/app-shared/credentials/page-connect-context';
import { SITE_CONNECT_PATH } from '@velmora/core/credentials/account-connection';
import type { CredentialFormStart } from '@velmora/core/credentials/credential-form-records';

/**
 * `connectAddress` is the address that starts the connection at once. It only works in a window in which the person is
 * signed in to the site itself. Elsewhere, the site's own list of credentials is opened.
 */
export const reconnectAddressOn = (pageConnect: PageConnect, connectAddress: string): string =>
  pageConnect === 'site-page' ? SITE_CONNECT_PATH : connectAddress;

/** Returns the first values of a credential's form, with the address for reconnecting that works in this client. */
export function formStartOn(pageConnect: PageConnect, initial: CredentialFormStart): CredentialFormStart {
  const { account } = initial;
  if (!account || account.reconnect === null) return initial;
  return {
    ...initial,
    account: { ...account, reconnect: reconnectAddressOn(pageConnect, account.reconnect) },
  };
}
