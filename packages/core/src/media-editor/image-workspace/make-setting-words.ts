import type { PickerOption } from '../../form/picker-option';

export const MODEL_LABEL = '模型';
/** Shown in the model select until the list of models is loaded. */
export const MODELS_LOADING = '載入中...';
export const COUNT_LABEL = '生成數量';
export const COUNT_NOTE = '每張圖片各扣一次點數。';

export const GENERATE_COUNTS: readonly PickerOption[] = [1, 2, 3, 4].map((count) => ({
  value: count,
  label: `${count} 張`,
}));
