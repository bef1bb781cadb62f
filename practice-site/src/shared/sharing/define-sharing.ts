import { shareEndpointsUnder } from '@velmora/core/sharing/share-endpoints';
import { invalid } from '../../kit/refusal';
import { openRoute, serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import type { Right, Rights } from '../permission/rights';
import { sitePage } from '../site-page';

const SLUG = /^[\p{L}\p{N}][\p{L}\p{N}_-]{0,99}$/u;

export interface SharedThing {
  id: string;
  slug: string | null;
  /** Whether this thing is public. If it follows the 公開 of another thing, this is the setting of that one. */
  isPublic: boolean;
}

export interface SharingKind {
  /** The path of the things; that of one thing is `${path}/:id`. */
  path: string;
  /** The Share Page's path up to the Custom Link or the id, such as "/document-share". A thing may have several. */
  pagePath: string | string[];
  rights: Rights;
  /** The right that is needed to change 公開, 權限控管 by default. */
  publicRight?: Right;
  all(site: Site): SharedThing[];
  write(
    site: Site,
    id: string,
    change: { slug: string | null } | { isPublic: boolean },
    personId: string,
  ): void;
  /** The Share Page. `html` must be escaped already. */
  page(site: Site, id: string): { title: string; html: string };
}

/** Gives a kind of thing its 公開, its Custom Link and its Share Page. Add `routes` to the feature's own. */
export function defineSharing(kind: SharingKind) {
  const { setPublic, setSlug } = shareEndpointsUnder(`${kind.path as '/things'}/:id`);
  const { rights, publicRight = 'manage' } = kind;
  const findByKey = (site: Site, key: string) =>
    kind.all(site).find(({ id, slug }) => id === key || slug === key);

  const routes = [
    serve(setPublic, ({ person, params, body }, site) => {
      rights.require(site, person.id, params.id, publicRight);
      kind.write(site, params.id, { isPublic: body.is_public }, person.id);
      return body;
    }),

    serve(setSlug, ({ person, params, body }, site) => {
      rights.require(site, person.id, params.id, 'edit');
      // Stored in small letters, so a client has to cope with getting back another text than it sent.
      const slug = body.slug.trim().toLowerCase() || null;
      if (slug !== null && !SLUG.test(slug))
        return invalid({ slug: ['連結只能使用文字、數字、- 和 _，最多 100 個字。'] });
      const holder = slug === null ? undefined : findByKey(site, slug);
      if (holder && holder.id !== params.id) return invalid({ slug: ['這個連結已經有人使用。'] });
      kind.write(site, params.id, { slug }, person.id);
      return { slug };
    }),

    ...[kind.pagePath].flat().map((pagePath) =>
      openRoute('GET', `${pagePath}/:key` as '/:key', ({ person, params }, site) => {
        const thing = findByKey(site, params.key);
        if (!thing || !(thing.isPublic || (person && rights.may(site, person.id, thing.id, 'view')))) {
          return sitePage('找不到這個頁面', '<p>這個頁面不存在，或是沒有公開。</p>', 404);
        }
        const { title, html } = kind.page(site, thing.id);
        return sitePage(title, `<article>${html}</article>`);
      }),
    ),
  ];

  return { routes, findByKey };
}
