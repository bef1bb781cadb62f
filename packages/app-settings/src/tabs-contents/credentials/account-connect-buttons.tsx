import { usePageConnect } from '@velmora/app-shared/credentials/page-connect-context';
import { SitePageLink } from '@velmora/app-shared/credentials/site-page-link';
import {
  ACCOUNT_CONNECT_WORDS,
  ACCOUNT_SERVICES,
  type AccountService,
  SITE_CONNECT_PATH,
} from '@velmora/core/credentials/account-connection';
import type { CredentialConnectTo } from '@velmora/core/credentials/credential-requests';
import { ownValue } from '@velmora/core/value/own-value';
import { Button } from '@velmora/ui/button/button';

export interface AccountConnectButtonsProps {
  /** The keys are the services. A service that the site does not offer is missing. */
  accountConnectTo: Readonly<Record<string, CredentialConnectTo>>;
  /** Until this is true, it is not known which services the site offers. */
  placesRead: boolean;
  onOpen(service: AccountService, connectTo: CredentialConnectTo): void;
}

/** One button for each service whose accounts can be connected. */
export function AccountConnectButtons(props: AccountConnectButtonsProps) {
  const { accountConnectTo, placesRead, onOpen } = props;
  const opensSitePage = usePageConnect() === 'site-page';
  return ACCOUNT_SERVICES.map((service) => {
    const connectTo = ownValue(accountConnectTo, service);
    const words = ACCOUNT_CONNECT_WORDS[service].button;
    if (placesRead && !connectTo) return null;
    if (opensSitePage)
      return (
        <SitePageLink key={service} path={SITE_CONNECT_PATH}>
          {words}
        </SitePageLink>
      );
    return (
      <Button
        key={service}
        variant="outline"
        disabled={!connectTo}
        onClick={() => connectTo && onOpen(service, connectTo)}
      >
        {words}
      </Button>
    );
  });
}
