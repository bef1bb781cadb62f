/*
 * Issues a sync token for the person and names the site itself as the sync address, along with the
 * pages within the person's reach.
 */
import type { Route } from '../route';
import { pageReachOf } from '../../document/page-reach-of';

export const syncRoutes: Route[] = [
  {
    method: 'GET',
    path: '/api/sync/token',
    answer({ person }, site) {
      // endsAt is divided by 1000 and rounded down for the answer, so 1999 becomes 1.
      const { token, endsAt } = site.syncTokens.issue(person.id);
      return {
        body: {
          token,
          powersync_url: site.address,
          expires_at: Math.floor(endsAt / 1000),
          reach: pageReachOf(site.tables, person.id),
        },
      };
    },
  },
];
