import type { IncomingMessage } from 'node:http';

/**
 * Whether a request comes from the program or a page of this computer. Any web page can send requests to the loopback
 * address too, even through a host name of its own, and anybody may sign in here without a password.
 */
export function isAskedFromHere({ headers: { host, origin } }: Pick<IncomingMessage, 'headers'>): boolean {
  const isOfThisComputer = (address: string) =>
    URL.canParse(address) && /^(127\.0\.0\.1|(.+\.)?localhost)$/.test(new URL(address).hostname);
  return (
    isOfThisComputer(`http://${host}`) &&
    (origin === undefined || origin === 'app://velmora' || isOfThisComputer(origin))
  );
}
