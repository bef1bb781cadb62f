import * as v from 'valibot';
import { emptyIfLeftOut } from '../../form/with-known';
import { endpoint, idAsText, rowsOf } from '../../http/endpoint';
import { mediaAccess } from '../asset/asset';
import { mediaOptions } from './theme-options';

const text = v.nullish(v.string(), '');

const themeRow = v.object({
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
  access: v.nullish(mediaAccess, {}),
});
export type ThemeRow = v.InferOutput<typeof themeRow>;

const themeFields = v.object({
  name: v.string(),
  prompt: v.string(),
  model: v.string(),
  aspect_ratio: v.string(),
  quality: v.string(),
});
export type ThemeFields = v.InferOutput<typeof themeFields>;

const newTheme = v.object({
  ...themeFields.entries,
  /** New pictures as data URLs. */
  images: v.array(v.string()),
});
export type NewTheme = v.InferOutput<typeof newTheme>;

const themeChange = v.object({
  ...themeFields.entries,
  /** The ids of the stored pictures to keep, in their order. Others are deleted. */
  keep_media_ids: v.array(v.string()),
  images: v.optional(v.array(v.string())),
});
export type ThemeChange = v.InferOutput<typeof themeChange>;

const PATH = '/media-editor/api/themes';
const oneTheme = v.object({ data: themeRow });

export const readThemeOptionsEndpoint = endpoint({
  method: 'GET',
  path: `${PATH}/options`,
  answer: v.object({ data: mediaOptions }),
});

/** Lists all themes that the person may see, including site-wide ones. */
export const listThemesEndpoint = endpoint({
  method: 'GET',
  path: PATH,
  answer: v.object({ data: rowsOf(themeRow) }),
});

export const createThemeEndpoint = endpoint({
  method: 'POST',
  path: PATH,
  body: newTheme,
  whenLost: 'if-missing',
  answer: oneTheme,
});

export const updateThemeEndpoint = endpoint({
  method: 'PATCH',
  path: `${PATH}/:id`,
  body: themeChange,
  whenLost: 'again',
  answer: oneTheme,
});

export const deleteThemeEndpoint = endpoint({
  method: 'DELETE',
  path: `${PATH}/:id`,
  whenLost: 'again',
  answer: 'none',
});

/** Stores this person's order of one group. */
export const saveThemeOrderEndpoint = endpoint({
  method: 'PUT',
  path: `${PATH}/order`,
  body: v.object({ order: v.array(v.string()) }),
  whenLost: 'again',
  isPatient: true,
  answer: 'none',
});

export const copyThemeEndpoint = endpoint({
  method: 'POST',
  path: `${PATH}/:id/copy`,
  whenLost: 'if-missing',
  answer: oneTheme,
});
