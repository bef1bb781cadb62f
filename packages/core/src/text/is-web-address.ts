const WEB_SCHEMES = ['https:', 'http:'];

/** Whether a browser can open the address. False for a script, a file or an app's own scheme. */
export function isWebAddress(address: string): boolean {
  return hasScheme(address, WEB_SCHEMES);
}

/** Schemes of addresses that open a program for mail or calls, which asks the person before it sends or dials. */
export const CONTACT_SCHEMES = ['mailto:', 'tel:'];

/** Whether the address may be handed to the operating system, which opens it in another program. */
export const opensOutside = (address: string): boolean =>
  hasScheme(address, [...WEB_SCHEMES, ...CONTACT_SCHEMES]);

const hasScheme = (address: string, schemes: readonly string[]) =>
  URL.canParse(address) && schemes.includes(new URL(address).protocol);
