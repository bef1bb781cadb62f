/*
 * Generates the pictures of one card: it checks the input, marks the card as generating, builds
 * the request, waits for the site and sends it. `makeCardImages` does the writing to the store,
 * while `outcomeOfMake` returns the closing update, whether the run succeeded or failed. The
 * request is built from the card as it was at the start, so what is typed during the run does not
 * enter it.
 */
import { waitForSite } from '@velmora/core/http/check-site';
import { call } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import { logError } from '@velmora/core/http/log-error';
import type { CardTheme } from '@velmora/core/media-editor/image-workspace/card-theme';
import type { ImageCard, ImageResult } from '@velmora/core/media-editor/image-workspace/image-card';
import {
  type ImageMakeRequest,
  makeImagesEndpoint,
} from '@velmora/core/media-editor/image-workspace/image-make-endpoint';
import {
  imageMakeRefusalWords,
  MISSING_INPUT,
} from '@velmora/core/media-editor/image-workspace/image-make-words';
import { shownMakeSettings } from '@velmora/core/media-editor/image-workspace/make-settings';
import { DEFAULT_OPENAI_QUALITY } from '@velmora/core/media-editor/media-editor-constants';
import type { ImageModel } from '@velmora/core/media-editor/media-models';
import type { PictureWork } from '@velmora/core/platform/platform-interfaces';
import { siteTimers } from '@velmora/core/time/site-time';
import type { Timers } from '@velmora/core/time/timers';
import { preparedFiles } from '../make/prepared-files';
import { cardWithId, type ImageWorkspaceStore } from './image-workspace-store';

export interface ImageMakeParts {
  store: ImageWorkspaceStore;
  http: HttpClient;
  pictureWork: Pick<PictureWork, 'toReferenceDataUrl'>;
  timers?: Pick<Timers, 'now'>;
}

/** The values that generating needs besides those of the card. */
export interface ImageMakeInput {
  model: ImageModel;
  theme: CardTheme | null;
  /** The API key that is used for paying. Null means that points are used. */
  credentialId: string | null;
}

/**
 * Generates the pictures of a card with its current values. The results are added by the id of the card, so they arrive
 * even if another tab is open.
 */
export async function makeCardImages(
  { store, http, pictureWork, timers = siteTimers }: ImageMakeParts,
  cardId: string,
  input: ImageMakeInput,
): Promise<void> {
  const card = cardWithId(store.getState(), cardId);
  // Keeps a second press from starting a second paid run. This works because nothing is awaited
  // between this check and the update to 'generating'.
  if (!card || card.status === 'generating') return;
  const update = (updates: Partial<ImageCard>) => store.getState().updateWorkspace(cardId, updates);
  // A prompt of spaces counts as empty, but a picture without a prompt is enough. The refusal sets
  // just the error, so earlier results stay on the card.
  if (card.localPrompt.trim() === '' && card.localImages.length === 0) {
    update({ error: MISSING_INPUT });
    return;
  }

  update({ status: 'generating', error: null, results: [] });
  // If the card was removed during the run, the store ignores this update.
  update(await outcomeOfMake(card, input, { store, http, pictureWork, timers }));
}

async function outcomeOfMake(
  card: ImageCard,
  input: ImageMakeInput,
  { store, http, pictureWork, timers }: Required<ImageMakeParts>,
): Promise<Partial<ImageCard>> {
  let request: ImageMakeRequest;
  try {
    // Preparing has its own `try`, because nothing was sent yet: the message of the error is shown
    // as it is, without the words for a refusal by the site.
    request = await imageMakeRequest(card, input, pictureWork);
  } catch (error) {
    return { status: 'error', error: (error as Error).message };
  }
  try {
    // Waiting comes before the paid request, so that a short gap in the connection is over before
    // anything can be charged.
    await waitForSite(http);
    // Nobody would see what a removed card has paid for.
    if (!cardWithId(store.getState(), card.id)) return {};
    // Awaited inside the `try`, so that a refusal reaches the `catch` and the card does not stay
    // at 'generating'.
    return { status: 'success', results: await makeImages(http, request, timers.now) };
  } catch (error) {
    logError('Failed to make images:', error);
    return { status: 'error', error: imageMakeRefusalWords(error) };
  }
}

async function makeImages(
  http: HttpClient,
  body: ImageMakeRequest,
  now: () => number,
): Promise<ImageResult[]> {
  const { data } = await call(http, makeImagesEndpoint, { body });
  // Read once after the response, so all pictures of a run have the same time.
  const timestamp = now();
  return data.map(({ id, url, is_permanent }) => ({
    id,
    image_url: url,
    timestamp,
    asset_id: id,
    is_permanent,
  }));
}

async function imageMakeRequest(
  card: ImageCard,
  { model, theme, credentialId }: ImageMakeInput,
  pictureWork: Pick<PictureWork, 'toReferenceDataUrl'>,
): Promise<ImageMakeRequest> {
  // The pictures of the theme and of the card are prepared at the same time. If either group
  // fails, no request is built.
  const [styleImages, subjectImages] = await Promise.all([
    preparedFiles(theme?.images ?? [], pictureWork.toReferenceDataUrl),
    preparedFiles(card.localImages, pictureWork.toReferenceDataUrl),
  ]);
  // A value shown for the model goes before the one stored in the card, which is used where the
  // model shows none. Below, `||` also replaces an empty quality and a count of 0, which becomes
  // 1, and an empty theme or key id adds no field at all.
  const shown = shownMakeSettings(card, model);
  return {
    prompt: card.localPrompt.trim(),
    style_prompt: theme?.prompt ?? '',
    model: model.id,
    aspect_ratio: shown.aspectRatio?.value ?? card.aspectRatio,
    quality: shown.quality?.value ?? card.quality,
    openai_quality: card.openAiQuality || DEFAULT_OPENAI_QUALITY,
    output_format: shown.sentFormat,
    background: shown.sentBackground,
    style_images: styleImages,
    subject_images: subjectImages,
    count: card.generateCount || 1,
    ...(theme?.serverId && { theme_id: theme.serverId }),
    ...(credentialId && { credential_id: credentialId }),
  };
}
