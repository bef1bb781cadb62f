import type { ImageResult } from './image-card';

export const RESULT_ACTION_WORDS = {
  preview: '查看圖片',
  designInCurrent: '在目前的智能工作台重新設計',
  designInNew: '打開新的智能工作台設計',
  edit: '編輯圖片',
  keep: '永久保存',
  download: '下載',
} as const;

export type ResultAction = keyof typeof RESULT_ACTION_WORDS;

const ALL = Object.keys(RESULT_ACTION_WORDS) as ResultAction[];

/** The buttons of a generated picture. Only a temporary one can be kept. */
export function resultActions({
  asset_id,
  is_permanent,
}: Partial<Pick<ImageResult, 'asset_id' | 'is_permanent'>>): ResultAction[] {
  return ALL.filter((action) => action !== 'keep' || (Boolean(asset_id) && !is_permanent));
}
