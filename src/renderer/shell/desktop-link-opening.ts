import { CONTACT_SCHEMES } from '@velmora/core/text/is-web-address';
import type { LinkOpening } from '@velmora/core/platform/platform-interfaces';
import { createInstalledLinkOpening } from '@velmora/core/web/platform/installed-link-opening';
import { DESKTOP_OFFERED_APPS } from './desktop-apps';

export interface DesktopLinkOpeningParts {
  siteAddress: string;
  /** The address at which people open the site, if the site has told one. Copied links begin with it. */
  publicSiteAddress: string | null;
  navigate(path: string): void | Promise<void>;
  /** Opens a new window of the page. The main process opens its address in the computer's own browser instead. */
  openWindow(address: string): unknown;
}

/** Opens the program's apps inside it, and other web, mail and telephone addresses in the computer's own programs. */
export function createDesktopLinkOpening(parts: DesktopLinkOpeningParts): LinkOpening {
  const { siteAddress, publicSiteAddress, navigate, openWindow } = parts;
  return createInstalledLinkOpening({
    siteAddresses: () => [siteAddress, ...(publicSiteAddress ? [publicSiteAddress] : [])],
    offered: () => DESKTOP_OFFERED_APPS,
    navigate,
    openElsewhere: (address) => void openWindow(address),
    schemes: CONTACT_SCHEMES,
    openScheme: (address) => void openWindow(address),
  });
}
