import type { AssetWork } from '../asset/asset-work';
import type { SavedAssets } from './save-assets';

/**
 * Shows how many assets were saved. The others stay selected, so that the person does not believe that they are saved
 * and delete them.
 */
export function endBatchDownload(
  { say, selection }: Pick<AssetWork, 'say' | 'selection'>,
  { saved, failed }: SavedAssets,
): void {
  selection.getState().release(saved.map(({ id }) => id));
  if (saved.length > 0) say(`${saved.length} 個檔案已存到「下載」資料夾`, 'success');
  if (failed.length > 0) say(`${failed.length} 個資源沒有下載，請再試一次`, 'error');
}
