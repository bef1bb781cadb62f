import { getThemeDefaults, siteWideThemeId } from '@velmora/core/media-editor/image-workspace/card-theme';
import { NO_THEME_PICK } from '@velmora/core/media-editor/image-workspace/theme-choices';
import type { GlobalTheme } from '@velmora/core/media-editor/theme/style-theme';
import type { MediaEditorContextValue, MediaEditorPageStores } from '../frame/media-editor-context';
import { whenTabShown } from '../frame/tab-actions';

export type CardThemeStores = Pick<MediaEditorPageStores, 'imageCards' | 'themes' | 'defaultModelId'>;

/** Called when a theme is chosen in the 「主題」 select of a card. The card gets the theme and its settings. */
export function pickCardTheme(stores: CardThemeStores, cardId: string, value: string | null): void {
  const styleThemeId = value === null || value === NO_THEME_PICK ? '' : value;
  stores.imageCards.getState().updateWorkspace(cardId, themeContent(stores, styleThemeId));
}

/** Adds a card with the theme that was chosen in the 選擇主題 dialog. */
export function addCardWithTheme(stores: CardThemeStores, styleThemeId: string): string {
  return stores.imageCards.getState().addWorkspace(themeContent(stores, styleThemeId));
}

/** Handles 「到工作台使用」 in the 主題畫廊: adds a card with the theme and opens its tab. */
export async function openWithSiteWideTheme(
  { stores, openTab }: Pick<MediaEditorContextValue, 'stores' | 'openTab'>,
  { id, name }: GlobalTheme,
): Promise<void> {
  let cardId = '';
  const addCard = () => {
    cardId = addCardWithTheme(stores, siteWideThemeId(id));
    stores.notify(`已使用「${name}」主題建立智能工作台`, 'success');
  };
  if (!(await openTab('image', addCard))) return;
  // The card was told to scroll into view before its tab was drawn, so this is repeated.
  await whenTabShown(stores.frame, 'image');
  stores.imageCards.getState().requestScroll(cardId);
}

function themeContent({ themes, defaultModelId }: CardThemeStores, styleThemeId: string) {
  const { themes: own, siteWide } = themes.getState();
  const { isGlobal, ...settings } = getThemeDefaults(styleThemeId, own, siteWide, defaultModelId());
  return { styleThemeId, isUsingGlobalTheme: isGlobal, ...settings };
}
