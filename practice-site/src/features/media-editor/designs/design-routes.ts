/*
 * Serves the endpoints for designs and their versions. A route for an existing design first
 * requires the right it needs: 'view' to read, 'edit' to change or switch, 'own' to delete. The
 * list has no single design to check, so it filters by 'view' instead. Creating, updating and
 * switching answer with the full design, read again after the change.
 */
import { editFileEndpoints } from '@velmora/core/media-editor/image-editor/edit-file-endpoints';
import { found } from '../../../kit/refusal';
import { serve } from '../../../kit/serve';
import { addDesign, addVersion, designFor, designRights, designRowFor } from './design-kind';
import { DESIGN_PLACE_KIND } from './design-pictures';

export const designRoutes = [
  serve(editFileEndpoints.list, ({ person }, site) => ({
    data: site.tables.designs
      .all()
      .filter(({ id }) => designRights.may(site, person.id, id, 'view'))
      .toSorted((one, other) => other.updatedAt.localeCompare(one.updatedAt))
      .map((design) => designRowFor(site, person.id, design)),
  })),

  serve(editFileEndpoints.read, ({ person, params: { id } }, site) => {
    designRights.require(site, person.id, id, 'view');
    return { data: designFor(site, person.id, id) };
  }),

  serve(editFileEndpoints.create, ({ person, body: { name = null, editor_data } }, site) => {
    const id = addDesign(site, person.id, { name, data: editor_data });
    return { data: designFor(site, person.id, id) };
  }),

  serve(editFileEndpoints.update, ({ person, params: { id }, body }, site) => {
    designRights.require(site, person.id, id, 'edit');
    // Only a canvas makes a new version. A request that changes just the name patches the row and
    // leaves the versions alone.
    const { editor_data: data, ...words } = body;
    site.tables.designs.patch(id, { ...words, updatedAt: site.time() });
    if (data) addVersion(site, person.id, id, data);
    return { data: designFor(site, person.id, id) };
  }),

  serve(editFileEndpoints.delete, ({ person, params: { id } }, site) => {
    designRights.require(site, person.id, id, 'own');
    // Everything that hangs on the design goes with it: its versions, its hold on the assets and
    // its rights lists. The kind and id given to detach must be those under which bindPictures
    // attached the assets.
    site.tables.designs.remove(id);
    site.tables.designVersions.removeWhere({ designId: id });
    site.services.assets.detach({ kind: DESIGN_PLACE_KIND, id });
    designRights.lists.remove(site, id);
  }),

  serve(editFileEndpoints.switchVersion, ({ person, params: { id, versionId } }, site) => {
    designRights.require(site, person.id, id, 'edit');
    // Searching by both ids keeps a version of another design from being accepted.
    found(site.tables.designVersions.find({ id: versionId, designId: id }));
    // Only the pointer moves, so newer versions stay in the list and can be chosen again.
    site.tables.designs.patch(id, { currentVersionId: versionId, updatedAt: site.time() });
    return { data: designFor(site, person.id, id) };
  }),
];
