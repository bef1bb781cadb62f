/**
 * The browser knows nothing of the program's own scheme. It gets its pages from a fixed host of this computer, which
 * counts as secure; the main process only ever sees the addresses of the program.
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

/** The stand-in's own pages, of which the program hears nothing. */
export function isOfStandIn(address: string): boolean {
  return address === '' || address === 'about:blank' || address.startsWith(`${PAGE_ORIGIN}/-/`);
}

function swapped(address: string, from: string, to: string): string {
  return address === from || address.startsWith(`${from}/`) ? to + address.slice(from.length) : address;
}
