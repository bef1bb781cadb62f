/** Returns the site's address, which the main process has written into the page. */
export function readSiteAddress(page: Document = document): string {
  const address = page.querySelector<HTMLMetaElement>('meta[name="site-address"]')?.content;
  if (!address) throw new Error('The page names no site.');
  return address;
}
