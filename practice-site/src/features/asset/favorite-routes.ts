/*
 * Serves the requests that list, create, rename, delete and fill favourites. A change to an
 * existing favourite first passes `requireRight`, then writes to the tables. Where a favourite is
 * sent back, `rowOf` works out the person's access and the number of assets afresh.
 */
import { favoriteEndpoints, type FavoriteRow } from '@velmora/core/media-editor/favorite/favorite-endpoints';
import { found, invalid, refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { compareGroups, favoriteAccess } from './access';
import { editableAsset } from './asset-routes';
import { favoriteRights } from './favorite-rights';
import type { StoredFavorite } from './rows';

export const favoriteRoutes = [
  serve(favoriteEndpoints.list, ({ person, query }, site) => ({
    data: site.tables.assetFavorites
      .all()
      .flatMap((favorite) => rowOf(site, person.id, favorite, query.with_files === '1') ?? [])
      .toSorted((one, other) => compareGroups(one.access, other.access)),
  })),

  serve(favoriteEndpoints.create, ({ person, body }, site) => {
    const { tables, time } = site;
    const fields = {
      ownerId: person.id,
      name: nameOf(body),
      projectId: null,
      createdAt: time(),
    };
    return { data: rowOf(site, person.id, tables.assetFavorites.add(fields))! };
  }),

  serve(favoriteEndpoints.update, ({ person, params, body }, site) => {
    requireRight('may_edit', site, person.id, params.id);
    return {
      data: rowOf(site, person.id, site.tables.assetFavorites.patch(params.id, { name: nameOf(body) })!)!,
    };
  }),

  serve(favoriteEndpoints.delete, ({ person, params }, site) => {
    const { tables } = site;
    requireRight('is_owner', site, person.id, params.id);
    // The assets outlive their favourite. Only their link to it is cleared, so no asset row keeps
    // the id of a favourite that is gone.
    for (const { id } of tables.assets.where({ favoriteId: params.id }))
      tables.assets.patch(id, { favoriteId: null });
    tables.assetFavorites.remove(params.id);
    favoriteRights.lists.remove(site, params.id);
  }),

  serve(favoriteEndpoints.place, ({ person, params, body }, site) => {
    requireRight('may_edit', site, person.id, params.id);
    const asset = editableAsset(site, person.id, body.asset_id);
    // An asset is in at most one favourite. If it is in B, a request to take it out of A ends
    // here, because going on would take it out of B.
    if (!body.inside && asset.favoriteId !== params.id) return;
    site.tables.assets.patch(asset.id, {
      favoriteId: body.inside ? params.id : null,
      updatedAt: site.time(),
    });
  }),
];

/** Null when the person may not see the favourite. */
function rowOf(site: Site, personId: string, favorite: StoredFavorite, withFiles = true): FavoriteRow | null {
  // Without access the result is null, which the list route turns into no entry.
  const access = favoriteAccess(site, personId, favorite);
  const { id, name, createdAt } = favorite;
  // The count follows the filter: two pictures and one file count as 3, or as 2 without files.
  const held = site.tables.assets
    .where({ favoriteId: id })
    .filter(({ kind }) => withFiles || kind !== 'file');
  return access && { id, name, priority: 0, asset_count: held.length, created_at: createdAt, access };
}

function requireRight(right: 'may_edit' | 'is_owner', site: Site, personId: string, id: string): void {
  const favorite = site.tables.assetFavorites.get(id);
  // A favourite that does not exist and one that the person may not see get the same answer. The
  // 403 is only for someone who has access but lacks the right.
  const access = found(favorite && favoriteAccess(site, personId, favorite), '找不到這個蒐藏庫。');
  if (!access[right]) throw refusal(403, '你沒有權限變更這個蒐藏庫。');
}

function nameOf({ name }: { name: string }): string {
  if (name.trim() === '') throw invalid({ name: ['請輸入名稱。'] });
  return name.trim();
}
