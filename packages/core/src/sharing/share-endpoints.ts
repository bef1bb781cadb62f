import * as v from 'valibot';
import { endpoint } from '../http/endpoint';

const publicFlagShape = v.object({ is_public: v.boolean() });

/** The requests for the setting 公開 and the Custom Link of an item. `base` is the path of the item. */
export const shareEndpointsUnder = <Base extends string>(base: Base) => ({
  setPublic: endpoint({
    method: 'PUT',
    path: `${base}/public` as const,
    body: publicFlagShape,
    whenLost: 'again',
    answer: publicFlagShape,
  }),
  /** An empty text removes the link. */
  setSlug: endpoint({
    method: 'PUT',
    path: `${base}/slug` as const,
    body: v.object({ slug: v.string() }),
    whenLost: 'again',
    answer: v.object({ slug: v.nullable(v.string()) }),
  }),
});
