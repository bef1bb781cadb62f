const WEB_SCHEMES = ['https:', 'http:'];

/** Whether a browser can open the address: a script, a file or an app's own scheme is none. */
export function isWebAddress(address: string): boolean {
  return hasScheme(address, WEB_SCHEMES);
}

/** The schemes for which a computer has a program, such as one for mail, that only asks what to send or whom to call. */
export const CONTACT_SCHEMES = ['mailto:', 'tel:'];

/** Whether the computer may be asked to open the address in the program that it has for it. */
export const opensOutside = (address: string): boolean =>
  hasScheme(address, [...WEB_SCHEMES, ...CONTACT_SCHEMES]);

const hasScheme = (address: string, schemes: readonly string[]) =>
  URL.canParse(address) && schemes.includes(new URL(address).protocol);
