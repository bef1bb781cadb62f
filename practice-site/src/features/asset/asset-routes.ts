/*
 * Answers the requests to list, read, keep and delete assets. The list is built whole for the
 * person who asks, then narrowed by kind, by filter and at last to one page. The other routes
 * first fetch the asset through `readableAsset` or `editableAsset`, which end the request by
 * throwing, so the code after them can rely on the right having been checked.
 */
import type { AssetRow } from '@velmora/core/media-editor/asset/asset';
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import { ASSETS_PER_PAGE } from '@velmora/core/media-editor/asset/asset-requests';
import { found, refusal } from '../../kit/refusal';
import { type RequestOf, serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { assetAccess, assetRowOf, compareGroups } from './access';
import type { StoredAsset } from './rows';

const MOST_PER_PAGE = 100;

export const assetRoutes = [
  serve(assetEndpoints.list, ({ person, query }, site) => {
    // The kind is applied before the filter, so the counts below cover all the filters for the
    // asked kind, whichever filter is chosen.
    const all = listOf(site, person.id).filter((row) => isOfAskedKind(row, query));
    const under = (filter = 'all') => all.filter((row) => isUnder(filter, row));
    const rows = under(query.filter);
    const page = Math.max(1, Math.floor(query.page ?? 1));
    // Out-of-range values are pulled into range instead of refused: 500 becomes 100, and 0 becomes
    // 1. A page past the end gives an empty list.
    const perPage = Math.min(MOST_PER_PAGE, Math.max(1, Math.floor(query.per_page ?? ASSETS_PER_PAGE)));
    return {
      data: rows.slice((page - 1) * perPage, page * perPage),
      meta: {
        current_page: page,
        last_page: Math.max(1, Math.ceil(rows.length / perPage)),
        total: rows.length,
        counts: {
          all: all.length,
          uncategorized: under('uncategorized').length,
          temporary: under('temporary').length,
        },
      },
    };
  }),

  serve(assetEndpoints.read, ({ person, params }, site) => ({
    data: site.services.assets.rowFor(person.id, readableAsset(site, person.id, params.id)),
  })),

  serve(assetEndpoints.keep, ({ person, params }, site) => {
    const { id } = editableAsset(site, person.id, params.id);
    const kept = site.tables.assets.patch(id, { isPermanent: true, updatedAt: site.time() })!;
    return { data: site.services.assets.rowFor(person.id, kept) };
  }),

  serve(assetEndpoints.delete, ({ person, params }, site) => {
    site.services.assets.remove(editableAsset(site, person.id, params.id).id);
  }),
];

/** Ends the request with a 404 or a 403 unless the person may change the asset. */
export function editableAsset(site: Site, personId: string, id: string): StoredAsset {
  // Reading comes first, so a person who may not read the asset gets a 404 and doesn't learn that
  // it exists.
  const asset = readableAsset(site, personId, id);
  if (!assetAccess(site, personId, asset)?.may_edit) throw refusal(403, '你沒有權限變更這個資源。');
  return asset;
}

function readableAsset({ tables, services }: Site, personId: string, id: string): StoredAsset {
  return found(services.assets.mayRead(personId, id) && tables.assets.get(id), '找不到這個資源。');
}

/** Returns the assets that the person may see, sorted by `compareGroups`, and the newest first within each group. */
function listOf(site: Site, personId: string): AssetRow[] {
  // The sort by time has to come before the sort by group. `toSorted` is stable, so assets of the
  // same group keep their newest-first order.
  return site.tables.assets
    .all()
    .toSorted((one, other) => other.createdAt.localeCompare(one.createdAt))
    .flatMap((asset) => {
      const access = assetAccess(site, personId, asset);
      return access ? [assetRowOf(asset, access, site)] : [];
    })
    .toSorted((one, other) => compareGroups(one.access, other.access));
}

function isOfAskedKind(
  { kind, mime_type }: AssetRow,
  query: RequestOf<typeof assetEndpoints.list>['query'],
): boolean {
  // A single `kind` wins over `kinds`. Files also need `with_files`, even when the kind asked for
  // is 'file'.
  const kinds = query.kind ? [query.kind] : query.kinds;
  if ((kinds && !kinds.includes(kind)) || (kind === 'file' && !query.with_files)) return false;
  const types = { image: query.image_types, file: query.file_types, video: undefined }[kind];
  // Without a list of types for this row's kind, every type passes. With one, a row without a type
  // fails.
  return !types || types.includes(mime_type ?? '');
}

function isUnder(filter: string, row: AssetRow): boolean {
  if (filter === 'all') return true;
  if (filter === 'temporary') return !row.is_permanent;
  // Any other filter is taken as a favourite's id, so an unknown id matches nothing.
  return row.favorite_id === (filter === 'uncategorized' ? null : filter);
}
