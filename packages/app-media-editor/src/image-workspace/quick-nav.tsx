/*
 * Renders a navigation dot for each card. It joins the cards with the two theme lists, so a change
 * in either store can rename a dot.
 */
import { themeOfCard } from '@velmora/core/media-editor/image-workspace/card-theme';
import { themeLabel } from '@velmora/core/media-editor/theme/style-theme';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { useCards } from '@velmora/hooks/media-editor/image-workspace/use-image-cards';
import { useThemeState } from '@velmora/hooks/media-editor/theme/use-theme-state';
import { QuickNavDots } from '../card/quick-nav-dots';
import { CARD_ELEMENT_PREFIX } from './card-element';

/** A dot for each card, named after the card's theme. */
export function QuickNav() {
  const { imageCards, themes: store } = useMediaEditor().stores;
  const cards = useCards(imageCards);
  const themes = useThemeState(store, (state) => state.themes);
  const siteWide = useThemeState(store, (state) => state.siteWide);
  const dots = cards.map((card) => {
    const theme = themeOfCard(card, themes, siteWide);
    // The element id must match the one on the card's frame, prefix first and card id after it, or
    // the dot has no target. A card without a known theme gets a fixed name.
    return { elementId: CARD_ELEMENT_PREFIX + card.id, name: theme ? themeLabel(theme) : '未套用主題' };
  });
  return <QuickNavDots dots={dots} />;
}
