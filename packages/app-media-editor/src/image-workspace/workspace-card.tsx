import { cn } from '@velmora/core/cn';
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
import { useMakeTimeKey } from '@velmora/hooks/media-editor/make/use-make-time-key';
import { Button } from '@velmora/ui/button/button';
import { focusBeside } from '@velmora/ui/button/focus-beside';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { Textarea } from '@velmora/ui/form/textarea';
import { Spinner } from '@velmora/ui/status/spinner';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useId } from 'react';
import { useStore } from 'zustand';
import { CardResults } from './card-results';
import { CardThemePick } from './card-theme-pick';
import { MakeSettings } from './make-settings';
import { ReferencePictures } from './reference-pictures';

/** With the id of a card, the id of its element. */
export const CARD_ELEMENT_PREFIX = 'workspace-';

export interface WorkspaceCardProps {
  cardId: string;
  canRemove: boolean;
}

/** One 智能工作台. It reads itself alone, so a change of another card does not draw it. */
export function WorkspaceCard({ cardId, canRemove }: WorkspaceCardProps) {
  const card = useCard(useMediaEditor().stores.imageCards, cardId);
  return card && <Card card={card} canRemove={canRemove} />;
}

function Card({ card, canRemove }: { card: ImageCard; canRemove: boolean }) {
  const { stores } = useMediaEditor();
  const models = useStore(stores.frame, ({ options }) => options.models);
  const model = imageModelById(models, card.model);
  const keys = useMakeTimeKey(stores.keyPicks, card.id, model);
  const { converting } = useCardPictures(stores.pendingPictures, card);
  const { generate, isGenerating, progress, word } = useImageCardGenerate({
    cardId: card.id,
    model,
    keyId: keys.key?.id ?? null,
  });

  return (
    <section
      id={`${CARD_ELEMENT_PREFIX}${card.id}`}
      data-test="workspace-card"
      className="@container rounded-xl border border-line bg-surface-2 shadow-sm"
    >
      <div className="flex min-h-100 flex-col @2xl:flex-row">
        <div className="flex min-w-0 flex-col gap-3 p-4 @2xl:w-1/3">
          <header role="none" className="-my-1 flex h-7 items-center justify-between">
            <h2 className="font-semibold">{WORKSPACE_CARD_TITLE}</h2>
            {canRemove && <RemoveButton cardId={card.id} />}
          </header>
          <CardThemePick card={card} disabled={isGenerating} />
          <Prompt card={card} isGenerating={isGenerating} />
          <ReferencePictures cardId={card.id} maxImages={model.maxImages} disabled={isGenerating} />
          <div className="mt-auto flex flex-col gap-3">
            <MakeSettings
              card={card}
              model={model}
              models={models}
              shown={shownMakeSettings(card, model)}
              keys={keys}
              disabled={isGenerating}
            />
            <Button
              disabled={isGenerating || keys.loading || converting || models.length === 0}
              className="w-full"
              onClick={generate}
            >
              {isGenerating ? <Spinner size="3.5" className="border-b-white" /> : <Icon name="wand" />}
              {isGenerating ? word : GENERATE_IMAGES_LABEL}
            </Button>
            {card.error !== null && (
              <StatusText
                role="alert"
                tone="error"
                className="rounded-md bg-danger-wash px-2.5 py-2 wrap-anywhere"
              >
                {card.error}
              </StatusText>
            )}
          </div>
        </div>
        <div
          className={cn(
            'flex min-w-0 grow flex-col rounded-b-xl border-t border-line bg-surface-4 p-4',
            '@2xl:w-2/3 @2xl:rounded-l-none @2xl:rounded-r-xl @2xl:border-t-0 @2xl:border-l',
          )}
        >
          <CardResults cardId={card.id} progress={progress} />
        </div>
      </div>
    </section>
  );
}

function Prompt({ card, isGenerating }: { card: ImageCard; isGenerating: boolean }) {
  const { imageCards, assistant } = useMediaEditor().stores;
  const id = useId();
  return (
    <Label
      label={CARD_PROMPT_LABEL}
      htmlFor={id}
      size="xs"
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
    >
      <Textarea
        id={id}
        value={card.localPrompt}
        placeholder={CARD_PROMPT_PLACEHOLDER}
        className="h-24 resize-none"
        onChange={(localPrompt) => imageCards.getState().updateWorkspace(card.id, { localPrompt })}
      />
    </Label>
  );
}

function RemoveButton({ cardId }: { cardId: string }) {
  const { imageCards } = useMediaEditor().stores;
  const remove = (button: HTMLElement) => {
    const column = button.closest('[data-test=image-workspace]')!;
    const buttons = column.querySelectorAll<HTMLElement>('[data-test=remove-card]');
    // The last card has no such button.
    const staying = buttons.length > 2 ? buttons : [];
    focusBeside(button, staying, column.querySelector<HTMLElement>('[data-test=add-card]'));
    imageCards.getState().removeWorkspace(cardId);
  };
  return (
    <Tooltip content={REMOVE_CARD_LABEL}>
      <IconButton
        data-test="remove-card"
        label={REMOVE_CARD_LABEL}
        tone="danger"
        // The second click of a double click would remove the card that has moved up.
        onClick={({ currentTarget, detail: clicks }) => clicks < 2 && remove(currentTarget)}
      >
        <Icon name="trash" />
      </IconButton>
    </Tooltip>
  );
}
