import type { Asset } from '../media-editor/asset/asset';
import type { AssetPickRequest } from './asset-pick-request';

export function assetsListedFor(request: AssetPickRequest, assets: readonly Asset[]): Asset[] {
  return assets.filter(
    (asset) =>
      request.kinds.includes(asset.type) && (!request.hidesAssetsWithoutPicture || isPickable(asset)),
  );
}

export function filesThatFit<Chosen>(request: AssetPickRequest, files: Iterable<Chosen>): Chosen[] {
  return [...files].slice(0, Math.max(0, request.room));
}

export function listsFiles(request: AssetPickRequest): boolean {
  return request.kinds.includes('file');
}

export function isPickable(asset: Asset): boolean {
  return asset.type === 'file' || Boolean(asset.image_url);
}

/** Whether an asset can be clicked. A picked one always can, which removes it again. */
export function mayPressAssetCard(picked: readonly Asset[], asset: Asset, most: number): boolean {
  return pickNumberOf(picked, asset) !== null || picked.length < most;
}

export type AssetCardPress = { kind: 'answer'; assets: Asset[] } | { kind: 'pick'; picked: readonly Asset[] };

export function pressAssetCard(picked: readonly Asset[], asset: Asset, most: number): AssetCardPress {
  if (most <= 1) return { kind: 'answer', assets: [asset] };
  if (pickNumberOf(picked, asset) !== null) {
    return { kind: 'pick', picked: picked.filter(({ id }) => id !== asset.id) };
  }
  return { kind: 'pick', picked: picked.length < most ? [...picked, asset] : picked };
}

/** The asset's number in the order of picking, from 1. Null if it is not picked. */
export function pickNumberOf(picked: readonly Asset[], asset: Asset): number | null {
  return picked.findIndex(({ id }) => id === asset.id) + 1 || null;
}

/** What the picker returns when its add button is pressed. Null if nothing is picked. */
export function pickedAnswer(picked: readonly Asset[]): Asset[] | null {
  return picked.length > 0 ? [...picked] : null;
}
