import { opensOutside } from '@velmora/core/text/is-web-address';

export type OpenOutside = (address: string) => void;

/**
 * Opens web addresses in the computer's own browser, and mail and telephone addresses in the program that the
 * computer uses for them. Other addresses are ignored, because they could start any program.
 */
export function createOpenOutside(open: (address: string) => Promise<void>): OpenOutside {
  return (address) => {
    if (!opensOutside(address)) return;
    open(address).catch((error: unknown) => console.warn('The address could not be opened.', error));
  };
}
