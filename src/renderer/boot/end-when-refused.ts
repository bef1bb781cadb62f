import type { TokenSource } from '@velmora/core/sign-in/token-source';

/**
 * Wraps the sign-in for the page's requests, and deletes it when the site refuses to renew it. If the site cannot be
 * reached or refuses this build, the sign-in is kept, and a renewal returns the old token.
 */
export function endWhenRefused(tokens: TokenSource): TokenSource {
  return {
    ...tokens,
    async ensure(options) {
      const held = tokens.current();
      const token = await tokens.ensure(options);
      // If the sign-in has changed meanwhile, it is not the one that was refused.
      if (token === null && held !== null && tokens.current() === held) await tokens.clear();
      return token;
    },
  };
}
