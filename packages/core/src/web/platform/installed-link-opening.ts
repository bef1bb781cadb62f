import { isWebAddress } from '../../text/is-web-address';
import type { LinkOpening } from '../../platform/platform-interfaces';

export interface InstalledLinkOpeningParts {
  siteAddress(): string;
  /** The apps that the client draws by itself, each the first part of that app's addresses. */
  offered(): readonly string[];
  navigate(path: string): void | Promise<void>;
  /** Opens an address in the device's own browser. */
  openElsewhere(address: string): void | Promise<void>;
  /** Schemes that the device has an app for, each with its colon. */
  schemes: readonly string[];
  openScheme(href: string): void | Promise<void>;
}

/** How a client that is installed on the device opens the links of its screens. */
export function createInstalledLinkOpening(parts: InstalledLinkOpeningParts): LinkOpening {
  const openAddress = async (href: string): Promise<boolean> => {
    const site = new URL(parts.siteAddress());
    const address = addressOf(href, site);
    if (!address) return false;

    if (address.origin === site.origin) {
      const path = address.pathname + address.search + address.hash;
      const app = address.pathname.split('/')[1] ?? '';
      if (parts.offered().includes(app)) await parts.navigate(path);
      else await parts.openElsewhere(site.origin + path);
    } else if (isWebAddress(address.href)) {
      await parts.openElsewhere(address.href);
    } else if (parts.schemes.includes(address.protocol)) {
      await parts.openScheme(href);
    } else {
      return false;
    }
    return true;
  };

  return {
    async open(href) {
      try {
        return await openAddress(href.trim());
      } catch (error) {
        console.warn('[link] the link could not be opened:', error);
        return false;
      }
    },
  };
}

/** Only a path of the site or a whole address names something to open. */
function addressOf(href: string, site: URL): URL | null {
  if (!href.startsWith('/')) return URL.parse(href);
  const address = URL.parse(href, site);
  // "//" and "/\" begin the address of another site.
  return address?.origin === site.origin && !href.startsWith('//') ? address : null;
}
