/*
 * Keeps the GitHub account and repository from which a new Environment may start. In the cloud
 * this start is open regardless of a folder, elsewhere only while no folder is picked.
 */
import type { GitHubPick } from '@velmora/core/ai-agent/environments/create/environment-create-form';
import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import { useState } from 'react';
import type { EnvironmentFields } from './use-environment-fields';

export interface EnvironmentGitHubPick extends GitHubPick {
  setAccount(id: string | null): void;
  setRepository(fullName: string): void;
  blockedBy: string | null;
}

export function useEnvironmentGitHubPick(
  { place, folder }: Pick<EnvironmentFields, 'place' | 'folder'>,
  online: boolean,
): EnvironmentGitHubPick {
  const [account, setAccount] = useState<string | null>(null);
  const [repository, setRepository] = useState<string | null>(null);

  return {
    mayStartFromGitHub: place === 'cloud' || folder === null,
    account,
    setAccount(id) {
      // Offline, the repositories of another account cannot be read.
      if (id === account || (id !== null && !online)) return;
      // The repository is cleared with its account. Picking the same account again returns earlier
      // and keeps it, and null is accepted offline too.
      setAccount(id);
      setRepository(null);
    },
    repository,
    setRepository,
    blockedBy: readOnlyReasonOf(online),
  };
}
