import {
  DEFAULT_ASPECT_RATIO,
  DEFAULT_BACKGROUND,
  DEFAULT_OPENAI_QUALITY,
  DEFAULT_OUTPUT_FORMAT,
  DEFAULT_QUALITY,
} from '../media-editor-constants';
import type { ImageMakeRequest } from './image-make-endpoint';

/** A picture that a card made. The site keeps it as a temporary asset. */
export interface ImageResult {
  id: string;
  image_url: string;
  /** When the response arrived, in milliseconds. */
  timestamp: number;
  asset_id: string;
  is_permanent: boolean;
}

/** A 智能工作台: what its make is asked for, and the pictures of the last make. */
export interface ImageCard {
  /** Made on this page. */
  id: string;
  generateCount: number;
  /** The id of a listed theme, `siteWideThemeId` of a site-wide one, or the empty text. */
  styleThemeId: string;
  isUsingGlobalTheme: boolean;
  localPrompt: string;
  /** The 參考圖片, in the order in which a make sends them. */
  localImages: readonly File[];
  results: readonly ImageResult[];
  status: 'idle' | 'generating' | 'success' | 'error';
  /** The words below the card's button. */
  error: string | null;
  /** Empty on a card that was made before the list of models came. */
  model: string;
  aspectRatio: string;
  quality: string;
  openAiQuality: string;
  outputFormat: string;
  background: string;
  /** The last make, when its response was lost. The same make again then gets the pictures that are paid. */
  lostMake: ImageMakeRequest | null;
}

export type ImageCardOptions = Partial<
  Pick<
    ImageCard,
    | 'styleThemeId'
    | 'isUsingGlobalTheme'
    | 'localPrompt'
    | 'localImages'
    | 'model'
    | 'aspectRatio'
    | 'quality'
  >
>;

/** An empty value in the options counts as absent. */
export function freshCardContent(
  options: ImageCardOptions,
  defaultModel: string,
): Omit<ImageCard, 'id' | 'generateCount'> {
  return {
    styleThemeId: options.styleThemeId ?? '',
    isUsingGlobalTheme: options.isUsingGlobalTheme ?? false,
    localPrompt: options.localPrompt ?? '',
    localImages: options.localImages ?? [],
    results: [],
    status: 'idle',
    error: null,
    model: options.model || defaultModel,
    aspectRatio: options.aspectRatio || DEFAULT_ASPECT_RATIO,
    quality: options.quality || DEFAULT_QUALITY,
    openAiQuality: DEFAULT_OPENAI_QUALITY,
    outputFormat: DEFAULT_OUTPUT_FORMAT,
    background: DEFAULT_BACKGROUND,
    lostMake: null,
  };
}

/** Nothing that a person did on the card would be lost with it. */
export function isBlankCard(card: ImageCard): boolean {
  return (
    card.localPrompt.trim() === '' &&
    card.styleThemeId === '' &&
    card.localImages.length === 0 &&
    card.results.length === 0 &&
    card.status !== 'generating'
  );
}
