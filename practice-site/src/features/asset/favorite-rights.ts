import { definePermissions } from '../../shared/permission/define-permissions';
import { ownerAndPlaceIn } from '../../shared/permission/owner-and-place-in';
import { EDIT, VIEW } from '../../shared/permission/permission-kind';

/** The rights on a favourite also apply to the assets in it. */
export const favoriteRights = definePermissions({
  name: 'favorite',
  path: '/media-editor/api/favorites',
  rights: [EDIT, VIEW],
  move: 'replace',
  starting: { members: ['edit'] },
  ...ownerAndPlaceIn('assetFavorites'),
});
