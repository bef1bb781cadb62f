/*
 * Puts one image card together from its theme, prompt, pictures, settings and results.
 * `WorkspaceCard` looks the card up by id, and `Card` works with a card that is known to exist.
 * The model is resolved once and handed to the key choice, the settings, the picture limit and the
 * run, so they agree with each other. While the run goes on, `isGenerating` locks the theme, the
 * settings and the pictures.
 */
import type { ImageCard } from '@velmora/core/media-editor/image-workspace/image-card';
import {
  ASSIST_PROMPT_LABEL,
  CARD_PROMPT_LABEL,
  CARD_PROMPT_PLACEHOLDER,
  GENERATE_IMAGES_LABEL,
  REMOVE_CARD_LABEL,
  WORKSPACE_CARD_TITLE,
} from '@velmora/core/media-editor/image-workspace/image-card-words';
import { shownMakeSettings } from '@velmora/core/media-editor/image-workspace/make-settings';
import { imageModelById } from '@velmora/core/media-editor/media-models';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { useCardPictures } from '@velmora/hooks/media-editor/image-workspace/use-card-pictures';
import { useImageCardGenerate } from '@velmora/hooks/media-editor/image-workspace/use-image-card-generate';
import { useCard } from '@velmora/hooks/media-editor/image-workspace/use-image-cards';
import { usePaymentKey } from '@velmora/hooks/media-editor/make/use-payment-key';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { useStore } from 'zustand';
import { CardFrame } from '../card/card-frame';
import { MakeButton } from '../card/make-button';
import { PromptField } from '../card/prompt-field';
import { CARD_ELEMENT_PREFIX } from './card-element';
import { CardResults } from './card-results';
import { CardThemePick } from './card-theme-pick';
import { MakeSettings } from './make-settings';
import { ReferencePictures } from './reference-pictures';

export interface WorkspaceCardProps {
  cardId: string;
  /**
   * False for the last remaining card. The frame then gets no remove handler, so the column cannot
   * be emptied this way.
   */
  canRemove: boolean;
}

/** One 智能工作台. It only reads its own card, so that changes of other cards do not render it. */
export function WorkspaceCard({ cardId, canRemove }: WorkspaceCardProps) {
  const card = useCard(useMediaEditor().stores.imageCards, cardId);
  // Renders nothing if the card is gone. The hooks that need a card live in `Card`, because hooks
  // must not follow an early return.
  return card && <Card card={card} canRemove={canRemove} />;
}

function Card({ card, canRemove }: { card: ImageCard; canRemove: boolean }) {
  const { stores } = useMediaEditor();
  const models = useStore(stores.frame, ({ options }) => options.models);
  // The card stores just an id, and the site may no longer list that model. `model.id` can
  // therefore differ from `card.model`, and the code below uses `model`. A model also comes back
  // for an empty list, so `models.length` is what tells whether the models have been read.
  const model = imageModelById(models, card.model);
  const keys = usePaymentKey(stores.keyPicks, card.id, model);
  // True while a picture of this card is being converted. The make button stays disabled for that
  // time, since the request would leave the picture out.
  const { converting } = useCardPictures(stores.pendingPictures, card);
  // `progress` goes to the results and `word` to the button. `generate` gets the resolved model,
  // not the stored id, so the request uses the model that the person sees.
  const { generate, isGenerating, progress, word } = useImageCardGenerate({
    cardId: card.id,
    model,
    keyId: keys.keyId,
  });

  // The frame's id has to keep the prefix, because the dots, the scroll requests and the focus
  // after adding find the card by it. The shown settings are worked out in each render, so they
  // follow a change of card or model at once. Generating waits for three things: the payment key,
  // the conversion of pictures and the list of models.
  return (
    <CardFrame
      id={`${CARD_ELEMENT_PREFIX}${card.id}`}
      title={WORKSPACE_CARD_TITLE}
      removeLabel={REMOVE_CARD_LABEL}
      onRemove={canRemove ? () => stores.imageCards.getState().removeWorkspace(card.id) : undefined}
      results={<CardResults cardId={card.id} progress={progress} />}
      foot={
        <>
          <MakeSettings
            card={card}
            model={model}
            models={models}
            shown={shownMakeSettings(card, model)}
            keys={keys}
            disabled={isGenerating}
          />
          <MakeButton
            label={GENERATE_IMAGES_LABEL}
            icon="wand"
            isMaking={isGenerating}
            waitingWord={word}
            disabled={keys.isWaiting || converting || models.length === 0}
            error={card.error}
            onMake={generate}
          />
        </>
      }
    >
      <CardThemePick card={card} disabled={isGenerating} />
      <Prompt card={card} isGenerating={isGenerating} />
      <ReferencePictures cardId={card.id} maxImages={model.maxImages} disabled={isGenerating} />
    </CardFrame>
  );
}

/**
 * `isGenerating` disables the assistant button and is not passed to the field, so the prompt
 * itself is not locked during a run.
 */
function Prompt({ card, isGenerating }: { card: ImageCard; isGenerating: boolean }) {
  // The assistant is opened with the card's id and its current text. Its dialog is mounted once in
  // `ImageWorkspace`, so the id is what ties it to this card.
  const { imageCards, assistant } = useMediaEditor().stores;
  return (
    <PromptField
      label={CARD_PROMPT_LABEL}
      placeholder={CARD_PROMPT_PLACEHOLDER}
      prompt={card.localPrompt}
      aside={
        <Button
          variant="link"
          disabled={isGenerating}
          className="ml-auto gap-1 py-0 text-xs"
          onClick={() => assistant.getState().open(card.id, card.localPrompt)}
        >
          <Icon name="sparkles" />
          {ASSIST_PROMPT_LABEL}
        </Button>
      }
      onChange={(localPrompt) => imageCards.getState().updateWorkspace(card.id, { localPrompt })}
    />
  );
}
