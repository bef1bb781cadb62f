import { opensOutside } from '@velmora/core/text/is-web-address';

export type OpenOutside = (address: string) => void;

/**
 * Opens web addresses in the computer's own browser, and those of mail and telephone as the computer does. Any other may
 * start a program of the computer, so it is dropped.
 */
export function createOpenOutside(open: (address: string) => Promise<void>): OpenOutside {
  return (address) => {
    if (!opensOutside(address)) return;
    open(address).catch((error: unknown) => console.warn('The address could not be opened.', error));
  };
}
