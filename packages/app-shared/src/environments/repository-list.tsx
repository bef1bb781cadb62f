/*
 * Lists the repositories of one account as buttons and reads further ones as the list is scrolled
 * towards its end. The rows come from `useGitHubRepositories`, and the picked name is kept in
 * `gitHub`, not here. As long as there are no rows, a single line stands for the list and tells
 * whether it is loading, empty or refused.
 */
import { ENVIRONMENT_CREATE_WORDS as WORDS } from '@velmora/core/ai-agent/environments/create/environment-create-words';
import { toVisibleText } from '@velmora/core/text/visible-text';
import type { EnvironmentGitHubPick } from '@velmora/hooks/ai-agent/environments/create/use-environment-github-pick';
import { rowsOf } from '@velmora/core/async/read';
import { useGitHubRepositories } from '@velmora/hooks/ai-agent/environments/create/use-github-repositories';
import { Icon } from '@velmora/ui/button/icon';
import { Pill } from '@velmora/ui/status/pill';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { ReadLine } from '@velmora/ui/status/read-line';

/**
 * Reading starts this far before the end, so the user need not reach the very last pixel.
 */
const READ_MORE_BEFORE_PX = 24;

export interface RepositoryListProps {
  gitHub: EnvironmentGitHubPick;
  credentialId: string;
}

export function RepositoryList({ gitHub, credentialId }: RepositoryListProps) {
  // Any reason that blocks the GitHub section counts as offline here, not just a lost connection.
  const online = gitHub.blockedBy === null;
  const { repositories, readMore } = useGitHubRepositories(credentialId, WORDS.repositoriesRefused, online);

  // These can be present although the latest read failed. The rows then stay usable and the
  // failure is shown below them.
  const rows = rowsOf(repositories);
  if (rows.length === 0)
    return (
      <ReadLine
        read={repositories}
        none={WORDS.noRepositories}
        reading={WORDS.repositoriesLoading}
        size="xs"
        failedTest="environment-create-repositories-refused"
      />
    );

  return (
    <>
      <ul
        aria-label={WORDS.repository}
        data-test="environment-create-repositories"
        className="max-h-48 overflow-y-auto rounded-md border border-edge bg-surface-3 p-1"
        onScroll={({ currentTarget: list }) => {
          // The difference is the hidden height below the visible part. With a content of 1000 px,
          // a visible height of 190 px and a position of 790 px, 20 px are left and more is read;
          // at 700 px, 110 px are left and nothing happens. Each scroll event in that range calls
          // `readMore` again.
          if (list.scrollHeight - list.scrollTop - list.clientHeight <= READ_MORE_BEFORE_PX) readMore();
        }}
      >
        {rows.map(({ full_name: name, private: isPrivate }) => (
          <li key={name}>
            <button
              type="button"
              data-test="environment-create-repository"
              aria-pressed={gitHub.repository === name}
              className="flex min-h-8 w-full cursor-pointer items-center gap-2 rounded-md px-2 py-1 text-left -outline-offset-2 transition-colors hover:bg-surface-hover aria-pressed:bg-primary-wash aria-pressed:text-primary-ink"
              onClick={() => gitHub.setRepository(name)}
            >
              <span className="min-w-0 wrap-anywhere">{toVisibleText(name)}</span>
              {isPrivate && <Pill>{WORDS.privateRepository}</Pill>}
              {gitHub.repository === name && <Icon name="check" className="ml-auto shrink-0" />}
            </button>
          </li>
        ))}
      </ul>
      {/* Without this message, a list whose next repositories could not be read would look complete. */}
      <ReadFailed read={repositories} size="xs" />
    </>
  );
}
