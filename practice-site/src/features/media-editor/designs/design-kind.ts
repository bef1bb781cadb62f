/*
 * Stores designs with their versions and builds the replies about them. A design row points to the
 * version it opens at; addDesign puts the row and leaves the rest to addVersion, which adds the
 * canvas, moves the pointer and binds the pictures. designRowFor gives the short form for lists,
 * and designFor extends it with the canvas and the versions. Both read the canvas through
 * currentDataOf, which adapts the picture addresses. The caller has to check the rights before
 * using these functions.
 */
import { EDIT_FILES_PATH } from '@velmora/core/media-editor/image-editor/edit-file-endpoints';
import type { EditorData } from '@velmora/core/media-editor/image-editor/layer';
import type { editorDataShape } from '@velmora/core/media-editor/image-editor/stored-layer';
import type * as v from 'valibot';
import { STORED_FILES_PATH } from '../../../kit/file-store';
import type { Site } from '../../../kit/site';
import { definePermissions } from '../../../shared/permission/define-permissions';
import { ownerAndPlaceIn } from '../../../shared/permission/owner-and-place-in';
import type { Belonging } from '../../../shared/permission/grantees';
import { EDIT, VIEW } from '../../../shared/permission/permission-kind';
import { mediaAccess } from '../../asset/access';
import { bindPictures } from './design-pictures';
import { drawnThumbnail } from './drawn-thumbnail';

/** A design of the image editor. Each saved canvas is a version of it, in a row of its own. */
export interface StoredDesign extends Belonging {
  id: string;
  name: string | null;
  description: string | null;
  /**
   * Not necessarily the newest version, since a person can switch back to an older one.
   */
  currentVersionId: string;
  updatedAt: string;
}

export interface StoredDesignVersion {
  id: string;
  designId: string;
  /** Counts the versions of a design from 1. */
  number: number;
  createdAt: string;
  data: EditorData;
}

export const designRights = definePermissions({
  name: 'design',
  path: EDIT_FILES_PATH,
  rights: [EDIT, VIEW],
  move: 'replace',
  starting: { members: ['view'] },
  ...ownerAndPlaceIn('designs'),
});

/**
 * The routes give only a name and a canvas. Seeds also fix the id, the project and the time, so
 * that other seeded data can build on them.
 */
interface NewDesign {
  id?: string;
  name: string | null;
  data: EditorData;
  projectId?: string;
  createdAt?: string;
}

export function addDesign(
  site: Site,
  personId: string,
  { id = crypto.randomUUID(), name, data, projectId, createdAt = site.time() }: NewDesign,
): string {
  // The row has to exist before addVersion patches it, and that call sets the real
  // currentVersionId.
  designRights.create(site, personId, { place: projectId }, (belonging) =>
    site.tables.designs.put({
      ...belonging,
      id,
      name,
      description: null,
      currentVersionId: '',
      updatedAt: createdAt,
    }),
  );
  addVersion(site, personId, id, data, createdAt);
  return id;
}

/** Stores a canvas as the newest version, at which the design opens from now on. */
export function addVersion(
  site: Site,
  personId: string,
  designId: string,
  data: EditorData,
  createdAt = site.time(),
): void {
  const versions = site.tables.designVersions.where({ designId });
  // Counting gives the next number as long as versions are removed only together with their
  // design: after two saves the third gets 3, even if the design was switched back to the first in
  // between.
  const number = versions.length + 1;
  const { id } = site.tables.designVersions.add({ designId, number, createdAt, data });
  site.tables.designs.patch(designId, { currentVersionId: id, updatedAt: createdAt });
  // Connects only those pictures that this person may read, so personId must be the one who saves.
  bindPictures(site, personId, designId, data);
}

export function designRowFor(site: Site, personId: string, design: StoredDesign) {
  const { id, name, updatedAt } = design;
  // The thumbnail is drawn from the current version on every call and is not stored, so it follows
  // a switch of version without further work.
  return {
    id,
    name,
    thumbnail_url: drawnThumbnail(site, currentDataOf(site, id)),
    updated_at: updatedAt,
    access: mediaAccess(site, designRights, personId, design),
  };
}

export function designFor(site: Site, personId: string, id: string) {
  // Expects an existing design, because a missing row would make the code below throw.
  const design = site.tables.designs.get(id)!;
  // Newest first. The number decides and not the time, which two quick saves could share.
  const versions = site.tables.designVersions
    .where({ designId: id })
    .toSorted((one, other) => other.number - one.number);
  return {
    ...designRowFor(site, personId, design),
    description: design.description,
    editor_data: currentDataOf(site, id),
    versions: versions.map((version) => ({ id: version.id, created_at: version.createdAt })),
    current_version_id: design.currentVersionId,
  };
}

/** Puts the site's present address into the picture addresses, since its port may have changed since the save. */
function currentDataOf({ tables, address }: Site, id: string): SentCanvas {
  const { data } = tables.designVersions.get(tables.designs.get(id)!.currentVersionId)!;
  // Replacing in the JSON text reaches addresses at any depth, also those of uncropped pictures.
  // The parsed result is a new object, so the stored version keeps its old addresses.
  return JSON.parse(JSON.stringify(data).replace(STORED_FILE_ORIGIN, address)) as SentCanvas;
}

type SentCanvas = v.InferInput<typeof editorDataShape>;

/**
 * The lookahead leaves the path in place, so only scheme, host and port are exchanged. Excluding
 * the quote keeps a match inside one JSON string, and other addresses stay as they are.
 */
const STORED_FILE_ORIGIN = new RegExp(`https?://[^/"]+(?=${STORED_FILES_PATH}/)`, 'g');
