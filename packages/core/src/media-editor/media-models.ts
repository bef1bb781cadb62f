import type { PickerOption } from '../form/picker-option';
import { LOADING_MODEL, LOADING_VIDEO_MODE, LOADING_VIDEO_MODEL } from './media-editor-constants';
import type { MediaChoice, MediaOptions } from './theme/theme-options';

export interface ImageModel {
  id: string;
  label: string;
  description: string;
  /** The highest number of reference pictures. */
  maxImages: number;
  aspectRatios: readonly MediaChoice[];
  qualities: readonly MediaChoice[];
  outputFormats: readonly OutputFormat[];
  backgrounds: readonly MediaChoice[];
  /** The options of 生成精細度. Empty if the model does not support it. */
  openAiQualities: readonly MediaChoice[];
  /** The type of credential that can be used for paying instead of points. */
  credentialKind: string | null;
}

export interface OutputFormat extends MediaChoice {
  /** Whether a background can be chosen for this format. */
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

/** A way of generating a clip, for example only from text, or from a first picture. */
export interface VideoMode {
  id: string;
  label: string;
  description: string;
  /** The highest number of pictures for the first frame. */
  maxImages: number;
  /** The highest number of reference clips. */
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

/** Empty until the list of models is loaded. */
export const defaultModelId = (models: readonly ImageModel[]) => models[0]?.id ?? '';
export const defaultVideoModelId = (models: readonly VideoModel[]) => models[0]?.id ?? '';

/** The options for a select of models or modes, each with a description. */
export function describedOptions(
  list: readonly { id: string; label: string; description: string }[],
): PickerOption[] {
  return list.map(({ id, label, description }) => ({ value: id, label, description }));
}

/** The first one is used if the site has withdrawn the model of a card. */
function byIdOrFirst<Entry extends { id: string }>(list: readonly Entry[], id: string): Entry | undefined {
  return list.find((entry) => entry.id === id) ?? list[0];
}
