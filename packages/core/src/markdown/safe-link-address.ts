import { withEntitiesRead } from './character-references';

/** Replaces an address that must not be opened. */
export const REFUSED_ADDRESS = '#';

const SAFE_SCHEMES = new Set(['http', 'https', 'mailto', 'tel']);

/** Allows web, mail and telephone addresses, and those without a scheme. */
export function safeLinkAddress(href: string): string {
  const address = href.trim();
  // In HTML, `javascript&#58;` is the same as `javascript:`.
  const scheme = /^([^:/#?]*):/.exec(withEntitiesRead(address))?.[1];
  return scheme === undefined || SAFE_SCHEMES.has(scheme.toLowerCase()) ? address : REFUSED_ADDRESS;
}
