/*
 * Serves a person's GitHub accounts and the repositories each can reach, and gives the
 * environments service its way to start from a repository. Until `start` has run, that service
 * refuses every repository.
 */
import { gitHubEndpoints } from '@velmora/core/ai-agent/environments/github-accounts';
import { defineFeature } from '../../kit/feature';
import { found, refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import { createGitHub, type GitHub } from './github';
import { endClone, gitHubStartOf } from './github-start';
import { gitHubSeed } from './seed';

declare module '../../kit/feature' {
  interface SiteServices {
    gitHub: GitHub;
  }
}

const REPOSITORIES_A_PAGE = 30;

export default defineFeature({
  routes: [
    serve(gitHubEndpoints.ownAccounts, ({ person }, { services }) => ({
      data: services.gitHub.accountsOf(person.id).map(({ id, name, status }) => ({ id, name, status })),
    })),

    serve(gitHubEndpoints.repositories, ({ person, params, query }, { services }) => {
      const account = found(services.gitHub.accountOf(person.id, params.credentialId));
      if (account.status !== 'connected') return refusal(409, '這個 GitHub 帳號需要重新連結。');
      const all = services.gitHub.repositoriesOf(account);
      // Pages count from 1. With 70 repositories, page 2 takes indexes 30 to 59 and reports more;
      // page 3 takes the last 10 and does not.
      const end = query.page * REPOSITORIES_A_PAGE;
      return {
        data: all
          .slice(end - REPOSITORIES_A_PAGE, end)
          .map((row) => ({ full_name: row.id, private: row.isPrivate })),
        more: all.length > end,
      };
    }),
  ],
  services: { gitHub: createGitHub },
  seeds: { gitHub: gitHubSeed },
  start(site) {
    site.services.environments.gitHubStart = gitHubStartOf(site);
    // A clone runs inside the site's process, so a row still "cloning" at start has nothing left
    // to finish it and is marked as failed.
    for (const { id } of site.tables.work_folders.where({ clone_state: 'cloning' }))
      endClone(site, id, '複製到一半中斷了。');
  },
});
