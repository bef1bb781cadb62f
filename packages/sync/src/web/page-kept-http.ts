import type { HttpClient, HttpSendOptions } from '@velmora/core/http/http-client';
import { isNetworkFailure } from '@velmora/core/http/request-failures';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import type { KeptViews } from '../custom-table/kept-views';

export interface PageKeptHttp {
  /** The client that the whole page sends through. */
  http: HttpClient;
  /** The views that the device keeps for the person, or none where it keeps none. */
  keptViewsFor(person: { id: string }): KeptViews | undefined;
}

export interface PageKeptHttpParts {
  http: HttpClient;
  /** `siteFailed` asks whether the site answers at all, and turns the page offline when it does not. */
  connectivity: Connectivity & { siteFailed?(): Promise<boolean> };
}

/** No view is kept for reading offline yet, so every request goes to the site. */
export function createPageKeptHttp({ http, connectivity }: PageKeptHttpParts): PageKeptHttp {
  const checked = async <Answer>(options: HttpSendOptions | undefined, request: Promise<Answer>) => {
    try {
      return await request;
    } catch (error) {
      const isRead = (options?.method ?? 'GET') === 'GET';
      if (isRead && isNetworkFailure(error)) await connectivity.siteFailed?.();
      throw error;
    }
  };

  return {
    http: {
      send: (path, options) => checked(options, http.send(path, options)),
      json: (path, options) => checked(options, http.json(path, options)),
    },
    keptViewsFor: () => undefined,
  };
}
