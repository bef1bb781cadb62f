import type { SitePages } from './platform-interfaces';

/** The site's page at `path` as an address to hand on, also where the client reaches it by the path alone. */
export function fullSiteAddress(sitePages: SitePages, path: string): string {
  const address = sitePages.address(path);
  return address.startsWith('/') ? sitePages.origin() + address : address;
}
