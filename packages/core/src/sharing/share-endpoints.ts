import * as v from 'valibot';
import { endpoint } from '../http/endpoint';

const PublicFlag = v.object({ is_public: v.boolean() });

/** The saves of a thing's 公開 and of its Custom Link, under the thing's own path. */
export const shareEndpointsUnder = <Base extends string>(base: Base) => ({
  setPublic: endpoint({
    method: 'PUT',
    path: `${base}/public` as const,
    body: PublicFlag,
    whenLost: 'again',
    answer: PublicFlag,
  }),
  /** The empty text takes the link away. */
  setSlug: endpoint({
    method: 'PUT',
    path: `${base}/slug` as const,
    body: v.object({ slug: v.string() }),
    whenLost: 'again',
    answer: v.object({ slug: v.nullable(v.string()) }),
  }),
});
