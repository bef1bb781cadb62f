import {
  GITHUB_INSTALL_HINT,
  GITHUB_INSTALL_LINK,
  GITHUB_INSTALL_MARK,
  GOOGLE_CONNECTIONS_URL,
  installHintOf,
  RETIRED_GRANT_HINT,
  RETIRED_GRANT_LINK,
  showsRetiredGrantHint,
  withoutInstallHint,
} from '@velmora/core/credentials/account-connection';
import type { CredentialConnectTo } from '@velmora/core/credentials/credential-requests';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import type { ReactNode } from 'react';
import { useLocation, useNavigate } from 'react-router';

// When the person returns from connecting an account, the site adds a parameter to the page's address if one of these
// hints is needed.

/** Shown if the person has not given the site's GitHub App access to any repository. */
export function InstallHint({
  accountConnectTo,
}: {
  accountConnectTo: Readonly<Record<string, CredentialConnectTo>>;
}) {
  const { pathname, search, hash, state } = useLocation();
  const navigate = useNavigate();
  if (installHintOf(search) !== GITHUB_INSTALL_MARK) return null;
  const address = accountConnectTo.github?.install_url;
  const forget = () =>
    void navigate({ pathname, search: withoutInstallHint(search), hash }, { replace: true, state });
  return (
    <LandingHint words={GITHUB_INSTALL_HINT}>
      {address && <OutsideLink address={address} words={GITHUB_INSTALL_LINK} onFollow={forget} />}
    </LandingHint>
  );
}

/** Shown if Google has kept an earlier permission of the site, so that no account was connected. */
export function RetiredGrantHint() {
  const { search } = useLocation();
  if (!showsRetiredGrantHint(search)) return null;
  return (
    <LandingHint words={RETIRED_GRANT_HINT}>
      <OutsideLink address={GOOGLE_CONNECTIONS_URL} words={RETIRED_GRANT_LINK} />
    </LandingHint>
  );
}

function LandingHint({ words, children }: { words: string; children: ReactNode }) {
  return (
    <div className="flex flex-wrap items-center gap-x-4 rounded-md border border-line px-3 py-2">
      <StatusText tone="warning">{words}</StatusText>
      {children}
    </div>
  );
}

function OutsideLink(props: { address: string; words: string; onFollow?: () => void }) {
  return (
    <Button asChild variant="link">
      <a href={props.address} target="_blank" rel="noopener noreferrer" onClick={props.onFollow}>
        {props.words}
      </a>
    </Button>
  );
}
