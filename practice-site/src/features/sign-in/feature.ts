/*
 * Connects the sign-in page with the endpoints that issue, renew and revoke tokens, and issues
 * separate tokens for sync. A code from the page is traded here together with its verifier.
 */
import { tokenEndpoints } from '@velmora/core/sign-in/token-endpoints';
import { defineFeature } from '../../kit/feature';
import { serve, serveOpen } from '../../kit/serve';
import { bearerOf } from '../../server/guards';
import { openablePagesOf } from '../document/openable-pages';
import { authorizePageRoutes } from './authorize-page';

export default defineFeature({
  routes: [
    ...authorizePageRoutes,

    serveOpen(tokenEndpoints.issue, ({ body }, { tokens }) => {
      // Any grant type other than `authorization_code` is treated as a renewal. Both paths give
      // nothing when they refuse, which becomes the 400 below.
      const issued =
        body.grant_type === 'authorization_code'
          ? tokens.tradeCode({
              code: body.code,
              clientId: body.client_id,
              redirectUri: body.redirect_uri,
              verifier: body.code_verifier,
            })
          : tokens.renew({ refreshToken: body.refresh_token, clientId: body.client_id });
      return issued ?? Response.json({ error: 'invalid_grant' }, { status: 400 });
    }),

    serve(tokenEndpoints.revoke, ({ headers }, { tokens }) => {
      const signIn = tokens.signInOf(bearerOf(headers));
      if (signIn) tokens.revoke(signIn.id);
    }),

    serve(tokenEndpoints.issueForSync, ({ person }, site) => {
      // `endsAt` is in milliseconds and the answer in whole seconds. Rounding down keeps the
      // stated end from being later than the real one: 5999 becomes 5.
      const { token, endsAt } = site.syncTokens.issue(person.id);
      return {
        token,
        powersync_url: site.address,
        expires_at: Math.floor(endsAt / 1000),
        reach: openablePagesOf(site, person.id),
      };
    }),
  ],
});
