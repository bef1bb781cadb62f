/*
 * Shows a line of text with a link to the credentials page, and opens that page through the
 * platform's link opening, not through the browser's own navigation.
 */
import {
  CREDENTIALS_TAB_PATH,
  GITHUB_ACCOUNT_WORDS as WORDS,
} from '@velmora/core/ai-agent/environments/github-accounts';
import { useLinkOpening } from '@velmora/hooks/platform/platform-context';
import { StatusText } from '@velmora/ui/form/status-text';

/** Says where to connect a GitHub account, for people who have none. */
export function ConnectGitHubLine({ testId, onFollow }: { testId?: string; onFollow?(): void }) {
  const linkOpening = useLinkOpening();
  return (
    <StatusText size="xs" data-test={testId}>
      {WORDS.connectFirst}{' '}
      <a
        href={CREDENTIALS_TAB_PATH}
        className="text-primary-ink underline underline-offset-4"
        onClick={(event) => {
          // Without this, the browser would also follow the `href` itself, besides the call to
          // `open` below.
          event.preventDefault();
          onFollow?.();
          void linkOpening.open(CREDENTIALS_TAB_PATH);
        }}
      >
        {WORDS.toCredentials}
      </a>
    </StatusText>
  );
}
