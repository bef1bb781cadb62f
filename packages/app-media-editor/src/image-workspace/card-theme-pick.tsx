/*
 * Renders the theme select of one card. Two theme lists come from the shared theme store, and the
 * read over them decides how far the options have come. A pick is not kept here: it goes to
 * `pickCardTheme` with the stores and the card's id, and the new value returns through the `card`
 * prop.
 */
import { mapRead, rowsOf } from '@velmora/core/async/read';
import type { ImageCard } from '@velmora/core/media-editor/image-workspace/image-card';
import { CARD_THEME_LABEL } from '@velmora/core/media-editor/image-workspace/image-card-words';
import { pickedThemeValue, themePickOptions } from '@velmora/core/media-editor/image-workspace/theme-choices';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { pickCardTheme } from '@velmora/hooks/media-editor/image-workspace/card-theme-picks';
import { useThemeState } from '@velmora/hooks/media-editor/theme/use-theme-state';
import { SettingField } from '../card/setting-field';
import { useThemesRead } from '../theme/use-themes-read';

/** Choosing a theme also sets its model, aspect ratio and quality. */
export function CardThemePick({ card, disabled }: { card: ImageCard; disabled: boolean }) {
  const { stores } = useMediaEditor();
  const themes = useThemeState(stores.themes, (state) => state.themes);
  const siteWide = useThemeState(stores.themes, (state) => state.siteWide);
  const read = useThemesRead([...themes, ...siteWide]);
  // The callback ignores the rows of the read. The read lends its state, while the options are
  // built from the two lists, which must stay apart for `themePickOptions`.
  const options = mapRead(read, () => themePickOptions(themes, siteWide));
  return (
    <SettingField
      title={CARD_THEME_LABEL}
      value={pickedThemeValue(card.styleThemeId, rowsOf(options))}
      options={options}
      disabled={disabled}
      onPick={(value) => pickCardTheme(stores, card.id, String(value))}
    />
  );
}
