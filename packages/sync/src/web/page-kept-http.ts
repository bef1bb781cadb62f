import type { HttpClient } from '@velmora/core/http/http-client';
import { isNetworkFailure } from '@velmora/core/http/request-failures';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import type { KeptViews } from '../custom-table/kept-views';
import { afterOtherReads } from '../custom-table/kept-views/after-other-reads';
import { withKeptAnswers } from '../custom-table/kept-views/with-kept-answers';
import { createPageKeptViews, type PageKeptViewsParts } from './page-kept-views';

export interface PageKeptHttp {
  /** The client through which the whole page sends its requests. */
  http: HttpClient;
  /** Returns the views that are stored on the device for the person. */
  keptViewsFor(person: PageKeptViewsParts['person']): KeptViews;
}

export interface PageKeptHttpParts {
  http: HttpClient;
  /** `siteFailed` resolves to whether the site can be reached, and sets the page offline if not. */
  connectivity: Connectivity & { siteFailed(): Promise<boolean> };
}

/** Creates the page's client. While the site cannot be reached, it reads stored data from the device. */
export function createPageKeptHttp({ http: site, connectivity }: PageKeptHttpParts): PageKeptHttp {
  const { first, after } = afterOtherReads(site);
  let kept: { personId: string; views: KeptViews } | null = null;

  const http = withKeptAnswers(first, {
    connectivity: connectivity.forRows ?? connectivity,
    copies: () => kept?.views ?? null,
    routes: async () => (await import('../custom-table/kept-views/kept-routes')).KEPT_ROUTES,
    listed: (kind, viewIds) => kept?.views.listed(kind, viewIds),
    siteFailed: connectivity.siteFailed,
    gapEnded: connectivity.forRows?.gapEnded,
  });

  return {
    http: {
      ...http,
      // A change that waits for its next try is sent as soon as the site can be reached again.
      line: site.line && { ...site.line, subscribe: connectivity.subscribe },
      async send(path, options) {
        try {
          return await http.send(path, options);
        } catch (error) {
          const isRead = (options?.method ?? 'GET') === 'GET';
          if (isRead && isNetworkFailure(error)) await connectivity.siteFailed();
          throw error;
        }
      },
    },
    keptViewsFor(person) {
      if (kept?.personId !== person.id)
        kept = { personId: person.id, views: createPageKeptViews({ http: after, person, connectivity }) };
      return kept.views;
    },
  };
}
