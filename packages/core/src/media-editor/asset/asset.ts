import * as v from 'valibot';
import { idAsText } from '../../http/endpoint';

export const assetKind = v.picklist(['image', 'video', 'file']);
export type AssetKind = v.InferOutput<typeof assetKind>;

/** What the person may do with an asset, a favourite, a theme or a design, and in which group it is listed. */
export const mediaAccessShape = v.object({
  /** The address of its permissions. Null for people who may not change them. */
  permissions: v.nullish(v.string(), null),
  may_edit: v.optional(v.boolean(), false),
  is_owner: v.optional(v.boolean(), false),
  /** Missing for a site-wide item. */
  group: v.nullish(v.picklist(['private', 'shared', 'project'])),
  /** Also null in the group "project" if the project is in the trash. */
  project: v.nullish(v.object({ id: v.union([v.string(), v.number()]), name: v.string() }), null),
});
export type MediaAccess = v.InferOutput<typeof mediaAccessShape>;

/** An asset as the site sends it. */
export const assetRowShape = v.object({
  id: idAsText,
  kind: assetKind,
  source: v.nullish(v.string(), null),
  theme_id: v.nullish(idAsText, null),
  favorite_id: v.nullish(idAsText, null),
  prompt: v.nullish(v.string()),
  priority: v.nullish(v.number(), 0),
  /** The site removes a temporary asset seven days after it was made. */
  is_permanent: v.optional(v.boolean(), true),
  is_site_wide: v.optional(v.boolean(), false),
  url: v.nullish(v.string(), null),
  thumb_url: v.nullish(v.string()),
  mime_type: v.nullish(v.string(), null),
  name: v.nullish(v.string()),
  size: v.nullish(v.number()),
  created_at: v.nullish(v.string(), null),
  updated_at: v.nullish(v.string(), null),
  access: v.nullish(mediaAccessShape, {}),
});
export type AssetRow = v.InferOutput<typeof assetRowShape>;

/** A stored picture, clip or other file (資源). */
export interface Asset extends Pick<
  AssetRow,
  | 'id'
  | 'source'
  | 'priority'
  | 'is_permanent'
  | 'is_site_wide'
  | 'mime_type'
  | 'created_at'
  | 'updated_at'
  | 'access'
> {
  type: AssetKind;
  ai_image_theme_id: string | null;
  ai_image_favorite_id: string | null;
  prompt: string;
  image_url: string | null;
  video_url: string | null;
  /** The address of the stored file. */
  original_url: string | null;
  thumb_url: string | null;
  name: string | null;
  size: number | null;
}

export function toAsset(row: AssetRow): Asset {
  const { kind, theme_id, favorite_id, url, ...same } = row;
  return {
    ...same,
    type: kind,
    ai_image_theme_id: theme_id,
    ai_image_favorite_id: favorite_id,
    prompt: row.prompt ?? '',
    image_url: kind === 'image' ? url : null,
    video_url: kind === 'video' ? url : null,
    original_url: url,
    thumb_url: kind === 'file' ? null : row.thumb_url || url,
    name: row.name ?? null,
    size: row.size ?? null,
  };
}
