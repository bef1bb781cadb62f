/*
 * Describes the requests that list, read, keep, delete and upload assets, with valibot shapes for
 * the data sent and received. An upload takes two calls: startUpload sends the name, size and kind
 * and is answered with an id, an address and headers, then finishUpload puts the id in its path
 * and is answered with the asset. Reading, keeping and finishing share one answer shape, so a
 * change to it affects all three.
 */
import * as v from 'valibot';
import { endpoint, numberAsText, rowsOf } from '../../http/endpoint';
import { assetKind, assetRowShape } from './asset';

const oneAssetShape = v.object({ data: assetRowShape });

/**
 * The page numbers are required, but total and counts may be absent: a meta with only current_page
 * 1 and last_page 3 gets total 0 and three zero counts. A counts object that is present must hold
 * all three numbers, or validation fails.
 */
const assetPageMetaShape = v.object({
  current_page: v.number(),
  last_page: v.number(),
  total: v.optional(v.number(), 0),
  counts: v.optional(v.object({ all: v.number(), uncategorized: v.number(), temporary: v.number() }), {
    all: 0,
    uncategorized: 0,
    temporary: 0,
  }),
});
/**
 * Taken from the output, after the defaults, so total and counts are never undefined here.
 */
export type AssetPageMeta = v.InferOutput<typeof assetPageMetaShape>;

/** The counts of the three fixed filters. */
export type AssetCounts = AssetPageMeta['counts'];

export const assetEndpoints = {
  list: endpoint({
    method: 'GET',
    path: '/media-editor/api/assets',
    query: v.object({
      page: v.optional(numberAsText),
      per_page: v.optional(numberAsText),
      /** "uncategorized", "temporary" or the id of a favourite. */
      filter: v.optional(v.string()),
      kind: v.optional(assetKind),
      kinds: v.optional(v.array(assetKind)),
      with_files: v.optional(v.literal('1')),
      image_types: v.optional(v.array(v.string())),
      file_types: v.optional(v.array(v.string())),
    }),
    answer: v.object({ data: rowsOf(assetRowShape), meta: assetPageMetaShape }),
  }),
  read: endpoint({
    method: 'GET',
    path: '/media-editor/api/assets/:id',
    answer: oneAssetShape,
  }),
  keep: endpoint({
    method: 'POST',
    path: '/media-editor/api/assets/:id/keep',
    whenLost: 'again',
    does: 'set',
    answer: oneAssetShape,
  }),
  delete: endpoint({
    method: 'DELETE',
    path: '/media-editor/api/assets/:id',
    whenLost: 'if-missing',
    does: 'set',
    answer: 'none',
  }),
  /** Only asks for an upload address. A failure means that nothing was uploaded. */
  startUpload: endpoint({
    method: 'POST',
    path: '/media-editor/api/asset-uploads',
    body: v.object({
      name: v.string(),
      size: v.number(),
      kind: assetKind,
      is_permanent: v.boolean(),
      prompt: v.optional(v.string()),
    }),
    whenLost: 'again',
    does: 'ask',
    answer: v.object({
      data: v.object({
        id: v.union([v.string(), v.number()]),
        url: v.string(),
        // The site may send an empty object as an empty list.
        headers: v.fallback(v.record(v.string(), v.string()), {}),
      }),
    }),
  }),
  finishUpload: endpoint({
    method: 'POST',
    path: '/media-editor/api/asset-uploads/:id/finish',
    whenLost: 'again',
    isLong: true,
    does: 'set',
    answer: oneAssetShape,
  }),
};
