import type { EditorData } from '@velmora/core/media-editor/image-editor/layer';
import type { Site } from '../../../kit/site';
import { storedFileIdOf } from '../../../shared/live-body/body-files';

export const DESIGN_PLACE_KIND = 'design';

/**
 * Connects the assets on a canvas with its design. They are kept as long as the design exists, and everybody who can
 * see the design can see them.
 */
export function bindPictures(
  { tables, services }: Site,
  personId: string,
  designId: string,
  data: EditorData,
): void {
  const fileIds = new Set(textsIn(data.layers).flatMap((text) => storedFileIdOf(text) ?? []));
  const assetIds = [...fileIds].flatMap((fileId) => tables.assets.find({ fileId })?.id ?? []);
  const usable = assetIds.filter((id) => services.assets.mayRead(personId, id));
  services.assets.attach(personId, usable, { kind: DESIGN_PLACE_KIND, id: designId });
}

/**
 * All texts inside a layer. Among them are the addresses of its picture, of the uncropped one, and of the one before a
 * fill.
 */
function textsIn(value: unknown): string[] {
  if (typeof value === 'string') return [value];
  // The points of a drawing are numbers, and there may be very many.
  if (Array.isArray(value) && typeof value[0] === 'number') return [];
  return typeof value === 'object' && value !== null ? Object.values(value).flatMap(textsIn) : [];
}
