import { definePermissions } from '../../shared/permission/define-permissions';
import { EDIT, VIEW } from '../../shared/permission/permission-kind';

/** The rights on a favourite also apply to the assets in it. */
export const favoriteRights = definePermissions({
  name: 'favorite',
  path: '/media-editor/api/favorites',
  rights: [EDIT, VIEW],
  move: 'replace',
  starting: { members: ['edit'] },
  find: ({ tables }, id) => tables.assetFavorites.get(id),
  write: ({ tables }, id, belonging) => tables.assetFavorites.patch(id, belonging),
});
