/*
 * Holds the asset picker's texts, in one set for pictures and one for files with the same keys,
 * and passes on three texts of the asset list under the picker's own names.
 */
import { noneWords } from '../async/read';

export {
  ASSETS_FAILED as ASSET_PICKER_FAILED,
  ASSETS_LOADING as ASSET_PICKER_LOADING,
  TEMPORARY_BADGE as ASSET_PICKER_TEMPORARY_BADGE,
} from '../media-editor/asset/asset-words';

export const ASSET_PICKER_WORDS = {
  picture: {
    title: '選擇圖片',
    upload: '上傳新圖片',
    empty: noneWords('尚無資源'),
    emptyHint: '點擊「上傳新圖片」開始',
    held: pickedPicturesLabel,
  },
  file: {
    title: '選擇檔案',
    upload: '上傳新檔案',
    empty: noneWords('尚無資源'),
    emptyHint: '點擊「上傳新檔案」開始',
    held: (count: number, most: number) => `已選擇 ${count} / ${most} 個檔案`,
  },
};

export const ASSET_PICKER_FULL_NOTE = '（已達上限）';

/**
 * Must stay a function declaration: the table above uses it while the module loads, before a
 * `const` here would be set.
 */
function pickedPicturesLabel(count: number, most: number): string {
  return `已選擇 ${count} / ${most} 張圖片`;
}

export function addPickedLabel(count: number): string {
  return `加入（${count}）`;
}
