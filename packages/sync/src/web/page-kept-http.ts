import type { HttpClient } from '@velmora/core/http/http-client';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import type { KeptViews } from '../custom-table/kept-views';

export interface PageKeptHttp {
  /** The client that the whole page sends through. */
  http: HttpClient;
  /** The views that the device keeps for the person, or none where it keeps none. */
  keptViewsFor(person: { id: string }): KeptViews | undefined;
}

/** No view is kept for reading offline yet, so every request goes to the site. */
export function createPageKeptHttp({ http }: { http: HttpClient; connectivity: Connectivity }): PageKeptHttp {
  return { http, keptViewsFor: () => undefined };
}
