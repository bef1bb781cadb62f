import { isWebAddress } from '@velmora/core/is-web-address';

export type OpenOutside = (address: string) => void;

/**
 * Opens web addresses in the computer's own browser. Any other address may start a program of the computer, so it is
 * dropped.
 */
export function createOpenOutside(open: (address: string) => Promise<void>): OpenOutside {
  return (address) => {
    if (!isWebAddress(address)) return;
    open(address).catch((error: unknown) => console.warn('The browser did not open.', error));
  };
}
