import { DEFAULT_ASPECT_RATIO, DEFAULT_QUALITY } from '../media-editor-constants';
import type { GlobalTheme, StyleTheme } from '../theme/style-theme';
import type { ImageCard } from './image-card';

const SITE_WIDE = 'global-';

/** The value with which a card refers to a site-wide theme. For other themes, it is their id on this page. */
export const siteWideThemeId = (id: string) => `${SITE_WIDE}${id}`;
const namesSiteWideTheme = (styleThemeId: string) => styleThemeId.startsWith(SITE_WIDE);

const siteWideThemeNamed = (styleThemeId: string, siteWide: readonly GlobalTheme[]) =>
  siteWide.find(({ id }) => siteWideThemeId(id) === styleThemeId);

export interface ThemeDefaults {
  model: string;
  aspectRatio: string;
  quality: string;
  isGlobal: boolean;
}

/** The settings that a card takes over from a theme. */
export function getThemeDefaults(
  styleThemeId: string,
  themes: readonly StyleTheme[],
  siteWide: readonly GlobalTheme[],
  defaultModel: string,
): ThemeDefaults {
  const isGlobal = namesSiteWideTheme(styleThemeId);
  const theme = isGlobal
    ? siteWideThemeNamed(styleThemeId, siteWide)
    : themes.find(({ id }) => id === styleThemeId);
  return {
    model: (theme && 'model' in theme && theme.model) || defaultModel,
    aspectRatio: theme?.aspectRatio ?? DEFAULT_ASPECT_RATIO,
    quality: theme?.quality ?? DEFAULT_QUALITY,
    isGlobal,
  };
}

/** The theme with which a card generates pictures. */
export interface CardTheme {
  serverId: string | null;
  name: string;
  prompt: string;
  /** The pictures that are not saved with the theme yet and must be sent. */
  images: readonly File[];
}

export function themeOfCard(
  { styleThemeId }: Pick<ImageCard, 'styleThemeId'>,
  themes: readonly StyleTheme[],
  siteWide: readonly GlobalTheme[],
): CardTheme | null {
  const offered = siteWideThemeNamed(styleThemeId, siteWide);
  if (offered) return { serverId: offered.id, name: offered.name, prompt: offered.prompt, images: [] };
  return themes.find(({ id }) => id === styleThemeId) ?? null;
}
