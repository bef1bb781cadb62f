import { isWebAddress } from '../../text/is-web-address';
import type { LinkOpening } from '../../platform/platform-interfaces';

export interface InstalledLinkOpeningParts {
  /** The address that the client sends requests to, and then the one that people open in a browser, if it differs. */
  siteAddresses(): readonly string[];
  /** The names of the apps that this client has. Each is the first part of the app's paths. */
  offered(): readonly string[];
  navigate(path: string): void | Promise<void>;
  /** Opens an address in the browser of the device. */
  openElsewhere(address: string): void | Promise<void>;
  /** The schemes for which the device has an app, such as "mailto:". */
  schemes: readonly string[];
  openScheme(href: string): void | Promise<void>;
}

/** Opens links in a client that is installed on the device. */
export function createInstalledLinkOpening(parts: InstalledLinkOpeningParts): LinkOpening {
  const openAddress = async (href: string): Promise<boolean> => {
    const sites = parts.siteAddresses().map((address) => new URL(address));
    const address = addressOf(href, sites[0]!);
    if (!address) return false;

    if (sites.some(({ origin }) => origin === address.origin)) {
      const path = address.pathname + address.search + address.hash;
      const app = address.pathname.split('/')[1] ?? '';
      if (parts.offered().includes(app)) await parts.navigate(path);
      else await parts.openElsewhere(address.origin + path);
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

/** Null unless the link is a path of the site or a complete address. */
function addressOf(href: string, site: URL): URL | null {
  if (!href.startsWith('/')) return URL.parse(href);
  const address = URL.parse(href, site);
  // "//" and "/\" are the beginning of an address on another site.
  return address?.origin === site.origin && !href.startsWith('//') ? address : null;
}
