import { isWebAddress } from '../text/is-web-address';

/** Whether the picture is stored in the site's media library. `pictureAddresses` comes from the start-up data. */
export function isSitePicture(address: string, pictureAddresses: readonly string[]): boolean {
  if (!isWebAddress(address)) return false;
  const { href } = new URL(address);
  return pictureAddresses.some((start) => {
    const rest = href.slice(start.length);
    // Otherwise, `https://site.test` would also allow `https://site.test.evil.test`.
    return href.startsWith(start) && (/[/?&=]$/.test(start) || /^([/?#]|$)/.test(rest));
  });
}
