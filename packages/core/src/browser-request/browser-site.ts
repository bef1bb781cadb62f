/**
 * The website of an address, which is what a person approves for the agent: its host, with the port if it names one.
 * An empty page and a page that another page wrote have none. The browser's own pages and local files are named with
 * their scheme, so that approving a website never covers them.
 */
export function browserSite(address: string): string | null {
  if (!URL.canParse(address)) return null;
  const { protocol, host, origin } = new URL(address);
  if (protocol === 'http:' || protocol === 'https:') return host;
  if (protocol === 'blob:') return browserSite(origin);
  return ['about:', 'data:', 'javascript:'].includes(protocol) ? null : `${protocol}//${host}`;
}
