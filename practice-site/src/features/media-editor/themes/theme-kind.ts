/*
 * Defines what a theme holds, who may do what with it, and the row in which it is sent. Themes of
 * people and site-wide themes share one shape of content, so both go through contentRowOf, and the
 * two row builders add what differs: cover, categories and access.
 */
import type { ThemeRow } from '@velmora/core/media-editor/theme/theme-endpoints';
import type { Site } from '../../../kit/site';
import { definePermissions } from '../../../shared/permission/define-permissions';
import { ownerAndPlaceIn } from '../../../shared/permission/owner-and-place-in';
import type { Belonging } from '../../../shared/permission/grantees';
import { EDIT, VIEW } from '../../../shared/permission/permission-kind';
import { mediaAccess } from '../../asset/access';

/**
 * The part that can be copied from a site-wide theme into one of a person.
 */
export interface ThemeContent {
  name: string;
  description: string;
  prompt: string;
  model: string;
  aspectRatio: string;
  quality: string;
  /** The ids of its files. */
  images: string[];
}

export interface StoredTheme extends ThemeContent, Belonging {
  id: string;
  createdAt: string;
}

/** A theme that the site offers to everybody. It has no owner. */
export interface SiteWideTheme extends ThemeContent {
  id: string;
  coverFileId: string;
  categories: { id: string; name: string }[];
}

/** The order into which a person has dragged their themes. The id is the person's. */
export interface ThemeOrder {
  id: string;
  /**
   * Deleting a theme leaves its id in here. Such an id matches no theme when the list is sorted.
   */
  order: string[];
}

export const themeRights = definePermissions({
  name: 'theme',
  path: '/media-editor/api/themes',
  rights: [EDIT, VIEW],
  move: 'replace',
  starting: { members: ['view'] },
  ...ownerAndPlaceIn('imageThemes'),
});

/**
 * The access is worked out for this person, so the same theme can give another person a different
 * row.
 */
export function themeRowFor(site: Site, personId: string, theme: StoredTheme): ThemeRow {
  return {
    ...contentRowOf(site, theme),
    is_site_wide: false,
    cover_url: null,
    categories: [],
    access: mediaAccess(site, themeRights, personId, theme),
  };
}

/**
 * No person is needed, because the access is the same for everybody: nobody owns or edits the
 * theme.
 */
export function siteWideRowOf(site: Site, theme: SiteWideTheme): ThemeRow {
  return {
    ...contentRowOf(site, theme),
    is_site_wide: true,
    cover_url: site.files.urlOf(theme.coverFileId),
    categories: theme.categories,
    access: { permissions: null, may_edit: false, is_owner: false, group: null, project: null },
  };
}

/**
 * The fields are picked by name, so ownerId, projectId and createdAt are not sent. A new field of
 * ThemeContent must be added here to reach the client.
 */
function contentRowOf({ files }: Site, theme: ThemeContent & { id: string }) {
  const { id, name, description, prompt, model, aspectRatio, quality, images } = theme;
  return {
    id,
    name,
    description,
    prompt,
    model,
    quality,
    aspect_ratio: aspectRatio,
    images: images.map((fileId) => ({ id: fileId, url: files.urlOf(fileId) })),
  };
}
