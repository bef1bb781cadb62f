import { DEFAULT_BACKGROUND, DEFAULT_OPENAI_QUALITY, DEFAULT_OUTPUT_FORMAT } from '../media-editor-constants';
import type { ImageModel, OutputFormat } from '../media-models';
import type { MediaChoice } from '../theme/theme-options';
import { pickedChoice } from '../picked-choice';
import type { ImageCard } from './image-card';

/** The settings that a card shows and sends. Null if the model does not offer the setting. */
export interface ShownMakeSettings {
  openAiQuality: MediaChoice | null;
  aspectRatio: MediaChoice | null;
  quality: MediaChoice | null;
  outputFormat: OutputFormat | null;
  background: MediaChoice | null;
  showsBackground: boolean;
  /** How many of 比例 and 圖片品質 are shown. */
  fieldsBeforeFormat: number;
  sentFormat: string;
  sentBackground: string;
}

/** If the card has a value that its current model does not offer, another one is used. */
export function shownMakeSettings(card: ImageCard, model: ImageModel): ShownMakeSettings {
  const outputFormat = pickedChoice(model.outputFormats, card.outputFormat, DEFAULT_OUTPUT_FORMAT);
  const background = pickedChoice(model.backgrounds, card.background, DEFAULT_BACKGROUND);
  const showsBackground = background !== null && outputFormat?.takesBackground === true;
  return {
    openAiQuality: pickedChoice(model.openAiQualities, card.openAiQuality, DEFAULT_OPENAI_QUALITY),
    aspectRatio: pickedChoice(model.aspectRatios, card.aspectRatio),
    quality: pickedChoice(model.qualities, card.quality),
    outputFormat,
    background,
    showsBackground,
    fieldsBeforeFormat: [model.aspectRatios, model.qualities].filter(({ length }) => length > 0).length,
    sentFormat: outputFormat?.value ?? DEFAULT_OUTPUT_FORMAT,
    sentBackground: showsBackground ? background.value : DEFAULT_BACKGROUND,
  };
}
