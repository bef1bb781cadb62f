/**
 * Chromium does not know the program's own scheme. It loads the pages from a fixed host of this computer, which
 * counts as secure. The main process only ever gets the program's own addresses.
 */
const PROGRAM = 'app://velmora';

export const PAGE_HOST = 'velmora.localhost';
export const PAGE_ORIGIN = `http://${PAGE_HOST}`;

export function browserAddressOf(address: string): string {
  return swapped(address, PROGRAM, PAGE_ORIGIN);
}

export function programAddressOf(address: string): string {
  return swapped(address, PAGE_ORIGIN, PROGRAM);
}

/** Whether the address is one of the stand-in's own pages, which are not reported to the program. */
export function isOfStandIn(address: string): boolean {
  return address === '' || address === 'about:blank' || address.startsWith(`${PAGE_ORIGIN}/-/`);
}

function swapped(address: string, from: string, to: string): string {
  return address === from || address.startsWith(`${from}/`) ? to + address.slice(from.length) : address;
}
