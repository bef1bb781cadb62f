/** The site that the program belongs to, as the main process wrote it into the page. */
export function readSiteAddress(page: Document = document): string {
  const address = page.querySelector<HTMLMetaElement>('meta[name="site-address"]')?.content;
  if (!address) throw new Error('The page names no site.');
  return address;
}
