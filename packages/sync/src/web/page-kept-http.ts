import type { HttpClient } from '@velmora/core/http/http-client';
import type { Connectivity, RowsConnectivity } from '@velmora/core/platform/platform-interfaces';
import type { KeptViews } from '../custom-table/kept-views';
import { afterOtherReads } from '../custom-table/kept-views/after-other-reads';
import { withKeptAnswers } from '../custom-table/kept-views/with-kept-answers';
import { createPageKeptViews, type PageKeptViewsParts } from './page-kept-views';

export interface PageKeptHttp {
  /** The HTTP client that the page's screens and stores use. */
  http: HttpClient;
  /** Returns the views that are stored on the device for the person. */
  keptViewsFor(person: PageKeptViewsParts['person']): KeptViews;
}

export interface PageKeptHttpParts {
  http: HttpClient;
  /** `siteFailed` resolves to whether the site can be reached, and sets the page offline if not. */
  connectivity: Connectivity & { forRows: RowsConnectivity; siteFailed(): Promise<boolean> };
}

/** Creates the page's client. While the site cannot be reached, it reads stored data from the device. */
export function createPageKeptHttp({ http: site, connectivity }: PageKeptHttpParts): PageKeptHttp {
  const { forScreens, forCopies } = afterOtherReads(site);
  const { forRows } = connectivity;
  let kept: { personId: string; views: KeptViews } | null = null;

  const http = withKeptAnswers(forScreens, {
    connectivity: forRows,
    copies: () => kept?.views ?? null,
    routes: async () => (await import('../custom-table/kept-views/kept-routes')).KEPT_ROUTES,
    listed: (kind, viewIds) => kept?.views.listed(kind, viewIds),
    siteFailed: connectivity.siteFailed,
    gapEnded: forRows.gapEnded,
  });

  return {
    http: {
      ...http,
      connection: site.connection && {
        ...site.connection,
        subscribe(listener) {
          const stops = [connectivity, forRows].map((each) => each.subscribe(listener));
          return () => stops.forEach((stop) => stop());
        },
        saysOffline: forRows.isLongGap,
        siteAnswers: connectivity.siteFailed,
      },
    },
    keptViewsFor(person) {
      if (kept?.personId !== person.id)
        kept = { personId: person.id, views: createPageKeptViews({ http: forCopies, person, connectivity }) };
      return kept.views;
    },
  };
}
