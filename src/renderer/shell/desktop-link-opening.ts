import type { LinkOpening } from '@velmora/core/platform/platform-interfaces';
import { createInstalledLinkOpening } from '@velmora/core/web/platform/installed-link-opening';
import { DESKTOP_OFFERED_APPS } from './desktop-apps';

export interface DesktopLinkOpeningParts {
  siteAddress: string;
  navigate(path: string): void | Promise<void>;
  /** Opens a new window of the page, which the main process hands to the computer's browser. */
  openWindow(address: string): unknown;
}

/** Opens the site's own apps inside the program, and everything else in the computer's browser. */
export function createDesktopLinkOpening(parts: DesktopLinkOpeningParts): LinkOpening {
  const { siteAddress, navigate, openWindow } = parts;
  return createInstalledLinkOpening({
    siteAddress: () => siteAddress,
    offered: () => DESKTOP_OFFERED_APPS,
    navigate,
    openElsewhere: (address) => void openWindow(address),
    schemes: [],
    openScheme: () => {},
  });
}
