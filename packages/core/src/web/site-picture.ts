/** Whether the site's media library stores the picture; `pictureAddresses` are those of the start-up data. */
export function isSitePicture(address: string, pictureAddresses: readonly string[]): boolean {
  const url = URL.parse(address);
  if (url?.protocol !== 'http:' && url?.protocol !== 'https:') return false;
  return pictureAddresses.some((start) => url.href.startsWith(start));
}
