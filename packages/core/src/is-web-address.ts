/** Whether a browser can open the address: a script, a file or an app's own scheme is none. */
export function isWebAddress(address: string): boolean {
  return URL.canParse(address) && ['https:', 'http:'].includes(new URL(address).protocol);
}
