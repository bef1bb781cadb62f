/**
 * The website of an address, which is what a person allows the agent to use: the host, with the port if there is one.
 * Null for an empty page, and for one that was written by another page's script. The browser's own pages and local
 * files include their scheme, so that allowing a website never allows them.
 */
export function websiteOf(address: string): string | null {
  if (!URL.canParse(address)) return null;
  const { protocol, host, origin } = new URL(address);
  if (protocol === 'http:' || protocol === 'https:') return host;
  if (protocol === 'blob:') return websiteOf(origin);
  return ['about:', 'data:', 'javascript:'].includes(protocol) ? null : `${protocol}//${host}`;
}

/**
 * Whether this is a `blob:` page whose address does not tell which website has made it. A sandboxed page can open such a
 * page.
 */
export const hidesItsWebsite = (address: string) =>
  address.startsWith('blob:') && websiteOf(address) === null;
