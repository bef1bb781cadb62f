/*
 * Derives the buttons of an asset from its type and whether it is already permanent.
 */
import type { Asset } from './asset';

export type AssetAction =
  | 'preview'
  | 'designInWorkspace'
  | 'editImage'
  | 'download'
  | 'videoPreview'
  | 'videoDownload'
  | 'fileDownload'
  | 'keep'
  | 'delete';

const OWN_ACTIONS: Record<Asset['type'], readonly AssetAction[]> = {
  image: ['preview', 'designInWorkspace', 'editImage', 'download'],
  video: ['videoPreview', 'videoDownload'],
  file: ['fileDownload'],
};

/** The actions of an asset in the order of their buttons. */
export function assetActions({ type, is_permanent }: Pick<Asset, 'type' | 'is_permanent'>): AssetAction[] {
  // A temporary image gets six actions, ending in keep and delete; a file gets only fileDownload
  // and delete, whatever its is_permanent says.
  const mayBeKept = type !== 'file' && !is_permanent;
  return [...OWN_ACTIONS[type], ...(mayBeKept ? (['keep'] as const) : []), 'delete'];
}
