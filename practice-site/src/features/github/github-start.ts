/*
 * Clones a repository into a new Environment and records the outcome on its row. The row enters as
 * "cloning"; a finished attempt ends in `endClone`, with null for success or the words of the
 * failure.
 */
import { isAbort } from '../../kit/background';
import type { Site } from '../../kit/site';
import { reasonWordsOf } from '../ai-agent/orders/result-of';
import type { GitHubStart } from '../environments/environments';
import type { EnvironmentRow } from '../environments/rows';

const CLONE_SECONDS = 600;

/** Lets a new Environment start from a repository. */
export function gitHubStartOf(site: Site): GitHubStart {
  const { services } = site;

  /** Returns the message of a failure, or null. */
  async function clone({ id, kind }: EnvironmentRow, repository: string): Promise<string | null> {
    // Each conversation's sandbox takes its own copy later.
    if (kind === 'cloud') return site.pause(2000).then(() => null);
    // The token is dropped as soon as this callback's promise settles, so the callback must return
    // the promise of the whole clone step.
    const answer = await services.gitHub.withCloneToken(repository, (token) =>
      services.environments.ask({
        environmentId: id,
        kind: 'git_clone',
        arguments: { repository, directory: '.', token },
        seconds: CLONE_SECONDS,
      }),
    );
    return answer.outcome === 'done' ? null : (reasonWordsOf(answer.reason) ?? `沒有複製到 ${repository}。`);
  }

  return {
    allows: (personId, id, repository) =>
      services.gitHub.reaches(services.gitHub.accountOf(personId, id), repository),
    clone: (environment, repository) =>
      site.run(async () => {
        try {
          endClone(site, environment.id, await clone(environment, repository));
        } catch (error) {
          // An abort leaves the row "cloning"; the feature's `start` marks such rows as failed the
          // next time the site runs.
          if (!isAbort(error)) endClone(site, environment.id, '連不上 GitHub。');
          throw error;
        }
      }),
  };
}

/**
 * A success also clears `clone_reason`, since `failure` is then null.
 */
export function endClone({ tables, time }: Site, id: string, failure: string | null): void {
  tables.work_folders.patch(id, {
    clone_state: failure === null ? 'done' : 'failed',
    clone_reason: failure,
    updated_at: time(),
  });
}
