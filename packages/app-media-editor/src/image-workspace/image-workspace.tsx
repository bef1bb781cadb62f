/*
 * Lays out the image cards in a column, with the navigation dots and the prompt assistant beside
 * it. The column takes just the ids from the card store, and a card reads its own data. Adding
 * goes through the theme dialog: confirming creates the card and records its id, and the focus
 * then goes to the prompt found by that id. Scroll requests, dots and `promptOf` find a card by
 * the same element prefix.
 */
import { themeOfCard } from '@velmora/core/media-editor/image-workspace/card-theme';
import { ADD_CARD_LABEL } from '@velmora/core/media-editor/image-workspace/image-card-words';
import { themeLabel } from '@velmora/core/media-editor/theme/style-theme';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { addCardWithTheme } from '@velmora/hooks/media-editor/image-workspace/card-theme-picks';
import {
  useCardIds,
  useCards,
  useScrollRequest,
} from '@velmora/hooks/media-editor/image-workspace/use-image-cards';
import { useThemeState } from '@velmora/hooks/media-editor/theme/use-theme-state';
import { useRef, useState } from 'react';
import { QuickNavDots } from '../card/quick-nav-dots';
import { PromptAssistantModal } from '../prompt-assistant/prompt-assistant-modal';
import { CardColumn } from '../card/card-column';
import { useFollowScrollRequest } from '../card/use-follow-scroll-request';
import { ThemeSelectWindow } from '../theme/theme-select-window';
import { CARD_ELEMENT_PREFIX } from './card-element';
import { WorkspaceCard } from './workspace-card';

/** The 圖像工作台 tab. */
export function ImageWorkspace() {
  const { stores } = useMediaEditor();
  const cardIds = useCardIds(stores.imageCards);
  useFollowScrollRequest(useScrollRequest(stores.imageCards), CARD_ELEMENT_PREFIX);
  const [isPickingTheme, setPickingTheme] = useState(false);
  /** The id of the card that the dialog 選擇主題 has just added. Its prompt then gets the focus. */
  const added = useRef<string | null>(null);

  return (
    <>
      <CardColumn
        data-test="image-workspace"
        addLabel={ADD_CARD_LABEL}
        onAdd={() => {
          // Forgets the card that was added last time. Otherwise a cancelled dialog would send the
          // focus to that card's prompt.
          added.current = null;
          setPickingTheme(true);
        }}
      >
        {cardIds.map((id) => (
          <WorkspaceCard key={id} cardId={id} canRemove={cardIds.length > 1} />
        ))}
      </CardColumn>
      {isPickingTheme && (
        <ThemeSelectWindow
          onConfirm={(themeId) => {
            // The id is recorded before the dialog closes, because `focusNext` reads it when it is
            // called. A ref is enough, as nothing on the screen depends on the id.
            added.current = addCardWithTheme(stores, themeId);
            setPickingTheme(false);
          }}
          onCancel={() => setPickingTheme(false)}
          focusNext={() => promptOf(added.current)}
        />
      )}
      <QuickNav />
      <PromptAssistantModal />
    </>
  );
}

/** A dot for each card, named after the card's theme. */
export function QuickNav() {
  // This component subscribes to whole cards, while `ImageWorkspace` takes ids, so a change inside
  // a card can render the dots without the column.
  const { imageCards, themes: store } = useMediaEditor().stores;
  const cards = useCards(imageCards);
  const themes = useThemeState(store, (state) => state.themes);
  const siteWide = useThemeState(store, (state) => state.siteWide);
  const dots = cards.map((card) => {
    const theme = themeOfCard(card, themes, siteWide);
    return { elementId: CARD_ELEMENT_PREFIX + card.id, name: theme ? themeLabel(theme) : '未套用主題' };
  });
  return <QuickNavDots dots={dots} />;
}

/**
 * Searches the document at the moment of the call. The result is null if there is no id, no such
 * element or no text area in it; otherwise it is the first text area of the card.
 */
const promptOf = (cardId: string | null) =>
  cardId === null
    ? null
    : (document.getElementById(CARD_ELEMENT_PREFIX + cardId)?.querySelector('textarea') ?? null);
