import type { SitePages } from './platform-interfaces';

/**
 * The complete address of a page of the site, for use outside the program. Some clients use addresses without a host.
 */
export function fullSiteAddress(sitePages: SitePages, path: string): string {
  const address = sitePages.address(path);
  return address.startsWith('/') ? sitePages.origin() + address : address;
}
