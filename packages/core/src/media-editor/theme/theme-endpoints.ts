import * as v from 'valibot';
import { emptyIfLeftOut } from '../../form/with-known';
import { endpoint, idAsText, rowsOf } from '../../http/endpoint';
import { mediaAccessShape } from '../asset/asset';
import { mediaOptionsShape } from './theme-options';

const text = v.nullish(v.string(), '');

const themeRowShape = v.object({
  id: idAsText,
  name: text,
  description: text,
  prompt: text,
  model: text,
  aspect_ratio: text,
  quality: text,
  /** Whether everybody can see and copy the theme. It then belongs to no project. */
  is_site_wide: v.optional(v.boolean(), false),
  cover_url: v.nullish(v.string(), null),
  images: emptyIfLeftOut(rowsOf(v.object({ id: idAsText, url: v.string() })), () => []),
  /** A site-wide theme is listed in its first category. */
  categories: v.nullish(rowsOf(v.object({ id: idAsText, name: v.string() })), () => []),
  access: v.nullish(mediaAccessShape, {}),
});
export type ThemeRow = v.InferOutput<typeof themeRowShape>;

const themeFieldsShape = v.object({
  name: v.string(),
  prompt: v.string(),
  model: v.string(),
  aspect_ratio: v.string(),
  quality: v.string(),
});
export type ThemeFields = v.InferOutput<typeof themeFieldsShape>;

const newThemeShape = v.object({
  ...themeFieldsShape.entries,
  /** New pictures as data URLs. */
  images: v.array(v.string()),
});
export type NewTheme = v.InferOutput<typeof newThemeShape>;

const themeChangeShape = v.object({
  ...themeFieldsShape.entries,
  /** The ids of the stored pictures to keep, in their order. Others are deleted. */
  keep_media_ids: v.array(v.string()),
  images: v.optional(v.array(v.string())),
});
export type ThemeChange = v.InferOutput<typeof themeChangeShape>;

const PATH = '/media-editor/api/themes';
const oneThemeShape = v.object({ data: themeRowShape });

export const themeEndpoints = {
  readOptions: endpoint({
    method: 'GET',
    path: `${PATH}/options`,
    isPatient: true,
    answer: v.object({ data: mediaOptionsShape }),
  }),
  /** Lists all themes that the person may see, including site-wide ones. */
  list: endpoint({
    method: 'GET',
    path: PATH,
    answer: v.object({ data: rowsOf(themeRowShape) }),
  }),
  create: endpoint({
    method: 'POST',
    path: PATH,
    body: newThemeShape,
    whenLost: 'if-missing',
    answer: oneThemeShape,
  }),
  update: endpoint({
    method: 'PATCH',
    path: `${PATH}/:id`,
    body: themeChangeShape,
    whenLost: 'again',
    answer: oneThemeShape,
  }),
  delete: endpoint({
    method: 'DELETE',
    path: `${PATH}/:id`,
    whenLost: 'again',
    answer: 'none',
  }),
  /** Stores the order in which this person sees the themes of 私人, of 分享 or of one project. */
  saveOrder: endpoint({
    method: 'PUT',
    path: `${PATH}/order`,
    body: v.object({ order: v.array(v.string()) }),
    whenLost: 'again',
    isPatient: true,
    answer: 'none',
  }),
  copy: endpoint({
    method: 'POST',
    path: `${PATH}/:id/copy`,
    whenLost: 'if-missing',
    answer: oneThemeShape,
  }),
};
