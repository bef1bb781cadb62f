import type { PickerOption } from '../form/picker-option';
import { LOADING_MODEL, LOADING_VIDEO_MODE, LOADING_VIDEO_MODEL } from './media-editor-constants';
import type { MediaChoice, MediaOptions } from './theme/theme-options';

export interface ImageModel {
  id: string;
  label: string;
  description: string;
  /** How many reference pictures it takes. */
  maxImages: number;
  aspectRatios: readonly MediaChoice[];
  qualities: readonly MediaChoice[];
  outputFormats: readonly OutputFormat[];
  backgrounds: readonly MediaChoice[];
  /** The choices of 生成精細度. Empty for a model that takes none. */
  openAiQualities: readonly MediaChoice[];
  /** The kind of credential that can pay for a make in place of points. */
  credentialKind: string | null;
}

export interface OutputFormat extends MediaChoice {
  /** The format can carry a chosen background. */
  takesBackground: boolean;
}

export interface VideoModel {
  id: string;
  label: string;
  description: string;
  supportsLastFrame: boolean;
  aspectRatios: readonly MediaChoice[];
  durations: readonly MediaChoice[];
  resolutions: readonly MediaChoice[];
  takesSound: boolean;
  credentialKind: string | null;
}

/** A way of making a clip, such as from words alone or from a first picture. */
export interface VideoMode {
  id: string;
  label: string;
  description: string;
  /** How many first-frame pictures it takes. */
  maxImages: number;
  /** How many reference clips it takes. */
  maxVideos: number;
}

export function imageModelsOf({ models, openai_qualities }: MediaOptions): ImageModel[] {
  return models.map((model) => ({
    id: model.value,
    label: model.label,
    description: model.description,
    maxImages: model.max_images,
    aspectRatios: model.aspect_ratios,
    qualities: model.qualities,
    outputFormats: model.output_formats.map(({ label, value, takes_background }) => ({
      label,
      value,
      takesBackground: takes_background,
    })),
    backgrounds: model.backgrounds,
    openAiQualities: model.takes_openai_quality ? openai_qualities : [],
    credentialKind: model.credential_kind ?? null,
  }));
}

export function videoModelsOf({ video_models }: MediaOptions): VideoModel[] {
  return video_models.map((model) => ({
    id: model.value,
    label: model.label,
    description: model.description,
    supportsLastFrame: model.supports_last_frame,
    aspectRatios: model.aspect_ratios,
    durations: model.durations,
    resolutions: model.resolutions,
    takesSound: model.takes_sound,
    credentialKind: model.credential_kind ?? null,
  }));
}

export function videoModesOf({ video_modes }: MediaOptions): VideoMode[] {
  return video_modes.map((mode) => ({
    id: mode.value,
    label: mode.label,
    description: mode.description,
    maxImages: mode.max_images,
    maxVideos: mode.max_videos,
  }));
}

export const imageModelById = (models: readonly ImageModel[], id: string) =>
  byIdOrFirst(models, id) ?? LOADING_MODEL;
export const videoModelById = (models: readonly VideoModel[], id: string) =>
  byIdOrFirst(models, id) ?? LOADING_VIDEO_MODEL;
export const videoModeById = (modes: readonly VideoMode[], id: string) =>
  byIdOrFirst(modes, id) ?? LOADING_VIDEO_MODE;

/** The empty text while no model is listed. */
export const defaultModelId = (models: readonly ImageModel[]) => models[0]?.id ?? '';
export const defaultVideoModelId = (models: readonly VideoModel[]) => models[0]?.id ?? '';

/** What a select of models or modes draws: each name with a dimmed line below it. */
export function describedOptions(
  list: readonly { id: string; label: string; description: string }[],
): PickerOption[] {
  return list.map(({ id, label, description }) => ({ value: id, label, description }));
}

/** The site may have withdrawn the model that a card was made with. */
function byIdOrFirst<Entry extends { id: string }>(list: readonly Entry[], id: string): Entry | undefined {
  return list.find((entry) => entry.id === id) ?? list[0];
}
