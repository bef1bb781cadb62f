import type { AssetRow, MediaAccess } from '@velmora/core/media-editor/asset/asset';
import type { Site } from '../../kit/site';
import { isProjectMember } from '../../shared/projects';
import type { Belonging } from '../../shared/permission/grantees';
import { favoriteRights } from './favorite-rights';
import type { StoredAsset, StoredFavorite } from './rows';

const NO_RIGHTS: MediaAccess = { permissions: null, may_edit: false, is_owner: false, project: null };

type MediaRights = Pick<typeof favoriteRights, 'addressFor' | 'may'>;

/** What a person who sees a theme, a design or a favourite may do with it. */
export function mediaAccess(
  site: Site,
  rights: MediaRights,
  personId: string,
  { id, ownerId, projectId }: Belonging & { id: string },
): MediaAccess {
  const isOwner = ownerId === personId;
  const isInProject = projectId !== null && isProjectMember(site.tables, personId, projectId);
  const project = isInProject ? site.tables.projects.get(projectId) : undefined;
  return {
    permissions: rights.addressFor(site, personId, id),
    may_edit: rights.may(site, personId, id, 'edit'),
    is_owner: isOwner,
    group: project ? 'project' : isOwner ? 'private' : 'shared',
    project: project ? { id: project.id, name: project.name } : null,
  };
}

/** Null when the person may not see the favourite. */
export const favoriteAccess = (site: Site, personId: string, favorite: StoredFavorite): MediaAccess | null =>
  favoriteRights.may(site, personId, favorite.id, 'view')
    ? mediaAccess(site, favoriteRights, personId, favorite)
    : null;

/** What the person may do with an asset: the rights of its favourite, if it is in one. Null if they do not see it. */
export function assetAccess(site: Site, personId: string, asset: StoredAsset): MediaAccess | null {
  if (asset.isUnlisted) return null;
  if (asset.ownerId === null) return NO_RIGHTS;
  const is_owner = asset.ownerId === personId;
  const favorite = asset.favoriteId === null ? undefined : site.tables.assetFavorites.get(asset.favoriteId);
  const inherited = favorite && favoriteAccess(site, personId, favorite);
  if (inherited)
    return { ...inherited, permissions: null, is_owner, may_edit: inherited.may_edit || is_owner };
  return is_owner ? { ...NO_RIGHTS, is_owner, may_edit: true, group: 'private' } : null;
}

export function assetRowOf(
  asset: StoredAsset,
  access: MediaAccess | null,
  { files }: Pick<Site, 'files'>,
): AssetRow {
  const { name, type, size } = files.get(asset.fileId)!;
  const url = files.urlOf(asset.fileId);
  return {
    id: asset.id,
    kind: asset.kind,
    source: asset.source,
    theme_id: asset.themeId,
    favorite_id: asset.favoriteId,
    prompt: asset.prompt,
    priority: 0,
    is_permanent: asset.isPermanent,
    is_site_wide: asset.ownerId === null,
    url,
    // This site makes no smaller pictures.
    thumb_url: asset.kind === 'image' ? url : null,
    mime_type: type,
    name,
    size,
    created_at: asset.createdAt,
    updated_at: asset.updatedAt,
    access: access ?? NO_RIGHTS,
  };
}

/** The order of a list: private, shared, each project by its name, and last what is site-wide. */
export function compareGroups(one: MediaAccess, other: MediaAccess): number {
  const keyOf = ({ group, project }: MediaAccess) => {
    if (project) return `2 ${project.name} ${project.id}`;
    return group ? (group === 'private' ? '0' : '1') : '3';
  };
  return keyOf(one).localeCompare(keyOf(other));
}
