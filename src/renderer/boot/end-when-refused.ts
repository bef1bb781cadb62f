import type { TokenSource } from '@velmora/core/sign-in/token-source';

/**
 * The sign-in as the page's requests use it: forgotten once the site refuses to renew it. A site that cannot be
 * reached, and one that turns the build away, leave it held, and the renewal then answers the old token.
 */
export function endWhenRefused(tokens: TokenSource): TokenSource {
  return {
    ...tokens,
    async ensure(options) {
      const held = tokens.current();
      const token = await tokens.ensure(options);
      // A set that changed meanwhile is not the one that was refused.
      if (token === null && held !== null && tokens.current() === held) await tokens.clear();
      return token;
    },
  };
}
