/*
 * Fits the older routes into the kit: each request is reshaped into the form they expect, and
 * their answer goes through cannedResponse.
 */
import { defineFeature } from '../../kit/feature';
import { cannedResponse } from '../../server/disturbances';
import { routes } from './routes';

declare module '../../kit/feature' {
  interface SiteRows {
    contentReports: { id: string; personId: string; content: string; reason: string; note: string | null };
  }
}

/** Routes that have not moved to a feature of their own yet. */
export default defineFeature({
  routes: routes.map(({ method, path, open = false, answer }) => ({
    method,
    path,
    isOpen: open,
    // The `!` on person holds only for routes that need a sign-in, so an open route's answer must
    // not read person.
    async handle({ url, params, person, ...rest }, site) {
      const request = { ...rest, method, path: url.pathname, parts: params, query: url.searchParams };
      return cannedResponse(await answer({ ...request, person: person! }, site));
    },
  })),
});
